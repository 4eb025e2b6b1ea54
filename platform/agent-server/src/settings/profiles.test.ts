/*
 * Follows LLM profiles, agent profiles and meta-profiles through their routes and checks what
 * conversations get from them. Most tests change something with `call` and then look at it from
 * the other side, through `forConversations`. That shows whether references hold when a profile, a
 * connection or a server is renamed, replaced or removed. The tests with a model endpoint start a
 * small HTTP server of their own on the local machine.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, test } from "vitest";
import { openTestSettings } from "./open-test-settings.ts";

test("LLM profiles: the active one stands in the settings, whatever happens to it", async () => {
  const { call, forConversations } = await openTestSettings();
  // Reads the model settings as the settings page would, not through the profiles, to show that
  // both stay in step.
  const active = async () => {
    const { agent_settings } = (await call("GET /api/settings")) as {
      agent_settings: { llm: object };
    };
    return agent_settings.llm;
  };
  const names = async () => (await call("GET /api/profiles")) as object;

  // A blank name counts as none.
  expect(await call("POST /api/profiles/a", { llm: { model: " " } })).toEqual({
    status: 400,
    detail: "Profile requires llm.model",
  });
  await call("POST /api/profiles/a", { llm: { model: "openai/one", api_key: "key" } });
  await call("POST /api/profiles/b", { llm: { model: "openai/two" } });
  await call("POST /api/profiles/a/activate");
  expect(await active()).toEqual({ model: "openai/one", api_key: "**********" });

  // Saving over the active profile changes the settings at once. The mask stands for the key
  // already stored, and the check on `modelAccess` further down expects it to be "key" still.
  await call("POST /api/profiles/a", { llm: { model: "openai/new", api_key: "**********" } });
  expect(await active()).toEqual({ model: "openai/new", api_key: "**********" });

  // Asked for before the rename, so that there is a default agent profile whose reference has to
  // follow from "a" to "c".
  await call("GET /api/agent-profiles");
  // A rename must not overwrite another profile.
  expect(await call("POST /api/profiles/a/rename", { new_name: "b" })).toMatchObject({
    status: 409,
  });
  await call("POST /api/profiles/a/rename", { new_name: "c" });
  // The renamed profile stays active under its new name and keeps its key. It is listed after "b",
  // though it was saved first.
  expect(await names()).toEqual({
    profiles: [
      { name: "b", model: "openai/two", base_url: null, api_key_set: false },
      { name: "c", model: "openai/new", base_url: null, api_key_set: true },
    ],
    active_profile: "c",
  });
  expect(await call("GET /api/agent-profiles/default")).toHaveProperty(
    "profile.llm_profile_ref",
    "c",
  );
  expect(forConversations.modelAccess("c")).toMatchObject({ model: "openai/new", apiKey: "key" });

  await call("DELETE /api/profiles/c");
  expect(await names()).toMatchObject({ active_profile: null });
  // No profile is active any more, but the settings keep the model, so the agent isn't left
  // without one.
  expect(await active()).toMatchObject({ model: "openai/new" });
  // Whoever still refers to the deleted profile by name gets an error that says so, not some other
  // model.
  expect(() => forConversations.modelAccess("c")).toThrow('"c" no longer exists');
});

test("LLM profiles take the key of their provider connection", async () => {
  const { call, forConversations } = await openTestSettings();
  const { id } = (await call("POST /api/llm/provider-connections", {
    display_name: "Team",
    provider: "openai",
    api_key: "shared",
    base_url: "http://x/v1",
  })) as { id: string };
  // The profile has neither key nor address of its own; both come from the connection, and the
  // profile still counts as having a key.
  await call("POST /api/profiles/a", { llm: { model: "m", provider_connection_id: id } });
  expect(await call("GET /api/profiles")).toMatchObject({ profiles: [{ api_key_set: true }] });
  expect(forConversations.modelAccess("a")).toMatchObject({
    apiKey: "shared",
    baseUrl: "http://x/v1",
  });
  // Whoever edits the profile would save what he gets, and go on with the key without the connection.
  expect(await call("GET /api/profiles/a", undefined, { "x-expose-secrets": "encrypted" })).toEqual(
    {
      name: "a",
      config: { model: "m", provider_connection_id: id },
      api_key_set: true,
    },
  );
  // A reference to a connection that doesn't exist can be saved. It fails only when somebody wants
  // to use the model.
  await call("POST /api/profiles/a", { llm: { model: "m", provider_connection_id: "lost" } });
  expect(() => forConversations.modelAccess("a")).toThrow('connection "lost" no longer exists');
});

test("LLM profiles tell all that a request needs, and no header in the clear", async () => {
  const { call, forConversations } = await openTestSettings();
  // Three kinds of header: one that is secret, one that is harmless, and one with null, which is
  // stored but not sent.
  const extra_headers = { "X-Token": "hush-hush-1", "X-Title": "My project", "X-Gone": null };
  const llm = {
    model: "ollama/qwen",
    reasoning_effort: "high",
    max_input_tokens: 30_000,
    max_output_tokens: 4000,
    timeout: 60,
    num_retries: 0,
    extra_headers,
    input_cost_per_token: 0.000_001,
    output_cost_per_token: 0,
    disable_vision: true,
  };
  await call("POST /api/profiles/a", { llm });
  // Compares the whole object, so fields that weren't given must come out as null and not be
  // missing. The zeros for retries and output price must survive as zeros, since a check for truth
  // would take them for unset.
  expect(forConversations.modelAccess("a")).toEqual({
    model: "ollama/qwen",
    baseUrl: null,
    apiKey: null,
    temperature: null,
    topP: null,
    stream: true,
    reasoningEffort: "high",
    maxInputTokens: 30_000,
    maxOutputTokens: 4000,
    timeout: 60,
    retries: 0,
    headers: { "X-Token": "hush-hush-1", "X-Title": "My project" },
    inputPrice: 0.000_001,
    outputPrice: 0,
    isBlind: true,
  });
  // The conversation stays readable.
  expect(forConversations.secretValues()).toContain("hush-hush-1");
  // The settings mask each header value that isn't null, whereas conversations hide only those
  // that count as secret. Otherwise words such as a project title would vanish from the text.
  expect(forConversations.secretValues()).not.toContain("My project");

  const shown = { "X-Token": "**********", "X-Title": "**********", "X-Gone": null };
  expect(await call("GET /api/profiles/a")).toHaveProperty("config.extra_headers", shown);
  // Sends back what was shown, as a form would do; the masks must not replace the real headers.
  await call("POST /api/profiles/a", { llm: { ...llm, extra_headers: shown } });
  expect(forConversations.modelAccess("a")).toHaveProperty("headers.X-Token", "hush-hush-1");
});

// Each entry breaks one rule: a negative time, a fraction of a token, a price far too high for a
// single token, an unknown effort, a space in a header name, a line break in a header value.
test.each([
  { timeout: -1 },
  { max_output_tokens: 0.5 },
  { input_cost_per_token: 3 },
  { reasoning_effort: "much" },
  { extra_headers: { "no name": "x" } },
  { extra_headers: { "X-Lines": "hush\nhush" } },
])("LLM profiles with %j are refused", async (wrong) => {
  const { call } = await openTestSettings();
  const answer = await call("POST /api/profiles/a", { llm: { model: "openai/x", ...wrong } });
  expect(answer).toMatchObject({ status: 400, detail: expect.stringContaining("llm.") });
  // The message names the field but must not repeat its value, which may be a secret.
  expect(JSON.stringify(answer)).not.toContain("hush");
});

// A 200 and a 401 both give a verdict on the profile. A 429 says nothing about the key, so it
// comes back as an error and not as `valid: false`.
test.each([
  [200, { choices: [{ message: { content: "OK" }, finish_reason: "stop" }] }, { valid: true }],
  [401, { error: { message: "bad key hush" } }, { valid: false }],
  [429, {}, { status: 429 }],
])("LLM profiles are tried out: an endpoint that answers %i", async (status, answer, verdict) => {
  const endpoint = createServer((_, response) => {
    response.writeHead(status, { "Content-Type": "application/json" });
    response.end(JSON.stringify(answer));
  });
  // Port 0 lets the system pick a free one. It is known only once the server listens, hence the
  // wait before the address is read.
  await new Promise<void>((resolve) => endpoint.listen(0, "127.0.0.1", resolve));
  try {
    const base_url = `http://127.0.0.1:${(endpoint.address() as AddressInfo).port}`;
    const { call } = await openTestSettings();
    const llm = { model: "m", api_key: "hush", base_url };
    // The model is sent along with the request, so a profile can be tried before it is saved; none
    // with this name exists here.
    const result = await call("POST /api/profiles/a/validate", { llm });
    expect(result).toMatchObject(verdict);
    // A line break can't be part of a header, so this key can't be sent as it is.
    const broken = { ...llm, api_key: "hush\nhush" };
    const refusal = await call("POST /api/profiles/a/validate", { llm: broken });
    // The user has the profile before their eyes, and needn't be sent there.
    const message = expect.stringMatching(/ Copy it anew\.$/);
    expect(refusal).toMatchObject({ valid: false, error: { message } });
    // The endpoint with the 401 repeats the key in its own message, so text from outside has to be
    // cleared of it too.
    expect(JSON.stringify([result, refusal])).not.toContain("hush");
  } finally {
    // Also closed after a failed check, or the open server would linger on.
    endpoint.close();
  }
});

test("agent profiles: life cycle", async () => {
  const { call, forConversations } = await openTestSettings();
  const list = async () =>
    (await call("GET /api/agent-profiles")) as {
      profiles: { id: string; name: string; revision: number }[];
      active_agent_profile_id: string | null;
    };

  // Nothing was saved before, yet the list already holds a default profile, and it is the active
  // one.
  const [first] = (await list()).profiles;
  expect(first).toMatchObject({ name: "default", revision: 1 });
  expect((await list()).active_agent_profile_id).toBe(first?.id);

  const acp = { agent_kind: "acp", acp_server: "codex", mcp_server_refs: ["lost"] };
  // An agent of the kind "acp" takes no persona. The field is refused by name instead of being
  // dropped in silence.
  expect(await call("POST /api/agent-profiles/codex", { ...acp, persona: "x" })).toMatchObject({
    status: 422,
    detail: expect.stringContaining("persona"),
  });
  await call("POST /api/agent-profiles/codex", acp);
  // The second save raises the revision from 1 to 2 even though nothing differs. The rename leaves
  // it at 2, as the check below shows.
  await call("POST /api/agent-profiles/codex", acp);
  await call("POST /api/agent-profiles/codex/rename", { new_name: "codex-2" });
  const second = (await list()).profiles.find(({ name }) => name === "codex-2");
  expect(second).toMatchObject({ revision: 2 });

  const id = second?.id ?? "";
  // The missing MCP server didn't prevent the save; the check before use is what reports it.
  expect(() => forConversations.checkAgentProfile(id)).toThrow('"lost" no longer exists');
  // A server added under the missing name heals the reference without a change to the profile.
  await call("POST /api/settings/mcp/lost", { command: "run", env: { A: "hush" } });
  forConversations.checkAgentProfile(id);
  // Even in the profile for conversations the environment of the server is masked.
  expect(forConversations.agentProfile(id)).toMatchObject({
    acpServer: "codex",
    mcpConfig: { lost: { command: "run", env: { A: "**********" } } },
  });

  // Activating takes the id, while renaming and deleting take the name, so the name leads to a 404
  // here.
  expect(await call("POST /api/agent-profiles/codex-2/activate")).toMatchObject({ status: 404 });
  await call(`POST /api/agent-profiles/${id}/activate`);
  expect((await list()).active_agent_profile_id).toBe(id);
  await call("DELETE /api/agent-profiles/codex-2");
  // After the active profile is deleted, the first one takes over, so some agent is active still.
  expect((await list()).active_agent_profile_id).toBe(first?.id);
});

test("agent profiles: the first list saves a model that was set up without profiles", async () => {
  const { call } = await openTestSettings();
  await call("PATCH /api/settings", { agent_settings_diff: { llm: { api_key: "key" } } });
  // The listing matters for what it saves: the model from the settings becomes a profile named
  // "default", which isn't made the active one.
  await call("GET /api/agent-profiles");
  expect(await call("GET /api/profiles")).toMatchObject({
    profiles: [{ name: "default", api_key_set: true }],
    active_profile: null,
  });
});

test("agent profiles: projects have two of their own, and their coordinator is as the active agent until it is changed", async () => {
  const { call, forConversations } = await openTestSettings();
  const names = async () => {
    const { profiles } = (await call("GET /api/agent-profiles")) as {
      profiles: { name: string }[];
    };
    return profiles.map(({ name }) => name);
  };
  // Switched off explicitly, so the test doesn't depend on the default.
  await call("PATCH /api/settings/experimental/projects", { enabled: false });
  expect(await names()).toEqual(["default"]);
  await call("PATCH /api/settings/experimental/projects", { enabled: true });
  expect(await names()).toEqual(["default", "project-coordinator", "project-worker"]);

  const coordinator = forConversations.projectProfileId("coordinator");
  // Reads anew on each call, because the result has to follow the active agent.
  const read = () => forConversations.ownAgentProfile(coordinator);
  // Changes the default agent only. The coordinator hasn't been saved yet, so it shows the new
  // persona under its own name, both to conversations and over HTTP.
  await call("POST /api/agent-profiles/default", { persona: "A pirate" });
  expect(read()).toMatchObject({ name: "project-coordinator", persona: "A pirate" });
  expect(await call("GET /api/agent-profiles/project-coordinator")).toMatchObject({
    profile: { name: "project-coordinator", persona: "A pirate" },
  });
  await call("POST /api/agent-profiles/codex", { agent_kind: "acp", acp_server: "codex" });
  const { profiles } = (await call("GET /api/agent-profiles")) as { profiles: { id: string }[] };
  // The profile saved last stands at the end of the list, so this activates "codex".
  await call(`POST /api/agent-profiles/${profiles.at(-1)?.id}/activate`);
  // The coordinator doesn't follow an active agent of the kind "acp": it keeps its own kind and
  // has no persona.
  expect(read()).toMatchObject({ agent_kind: "velquin", persona: null });
  // From this save on it stands on its own. The default agent, active again with its pirate, no
  // longer shows through.
  await call("POST /api/agent-profiles/project-coordinator", { persona: "A captain" });
  await call(`POST /api/agent-profiles/${profiles[0]?.id}/activate`);
  expect(read()).toMatchObject({ persona: "A captain" });
});

test.each([
  [{ classifier_model: "a", classes: [{}] }, true],
  [{ classifier_model: "a", prompt_template: "Task: {{instance_text}}" }, true],
  [{ classifier_model: "a", prompt_template: "Task:" }, false],
  [{ classifier_model: " ", classes: [{}] }, false],
])("meta profiles: %j is usable: %s", async (config, isUsable) => {
  const { call } = await openTestSettings();
  // The answer isn't looked at. Whether the save was accepted shows in the next step, as a refused
  // config leaves no profile to activate.
  await call("POST /api/meta-profiles/router", config);
  const answer = await call("POST /api/meta-profiles/router/activate");
  expect(answer).toMatchObject(isUsable ? { name: "router" } : { status: 404 });
});

test("only a model that was chosen for it is rehearsed", async () => {
  const { call, forConversations } = await openTestSettings();
  // Looks up the model of the agent again on each call, so it sees each profile activated below.
  const access = () => forConversations.modelAccess(forConversations.llmOfAgent("default"));
  expect(access).toThrow("No language model is set up yet");

  // Both spellings of the model mean rehearsal. Access is then null instead of an error, and the
  // profile counts as having a key although none was given.
  for (const model of ["rehearsal/rehearsal", "rehearsal"]) {
    await call("POST /api/profiles/try", { llm: { model } });
    await call("POST /api/profiles/try/activate");
    expect(access()).toBeNull();
    expect(await call("GET /api/profiles")).toMatchObject({ profiles: [{ api_key_set: true }] });
    expect(await call("POST /api/profiles/try/validate", { llm: { model } })).toEqual({
      valid: true,
    });
  }
  // Saved over the active profile, a real model without a key ends the rehearsal: the agent must
  // report the missing key and not go on pretending.
  await call("POST /api/profiles/try", { llm: { model: "openai/one" } });
  expect(access).toThrow('no API key for the model "openai/one"');
});
