/*
 * Runs the settings routes against real files in temporary folders and checks what ends up in
 * answers, on disk and in the view that conversations get. Small helpers wrap a diff in the shape
 * that the PATCH route expects. The tests cover how diffs merge, how secrets are masked and
 * encrypted, and what happens to damaged files, leftovers and simultaneous writers. Several tests
 * open a second server on the folder of the first, so state passes between the two only through
 * the files.
 */
import { readdir, readFile, stat, writeFile, utimes } from "node:fs/promises";
import { join } from "node:path";
import { describe, expect, test } from "vitest";
import { openTestSettings } from "./open-test-settings.ts";

const agent = (diff: unknown) => ({ agent_settings_diff: diff });
const servers = (diff: unknown) => agent({ mcp_config: diff });
const preferences = (diff: unknown) => ({ misc_settings_diff: { app_preferences: diff } });

test.each([
  [
    "records merge",
    [agent({ condenser: { max_size: 100 } })],
    "agent_settings.condenser",
    { enabled: true, max_size: 100 },
  ],
  [
    "lists replace, and a null is stored",
    [agent({ agent_context: { a: [1, 2], b: 1 } }), agent({ agent_context: { a: [3], b: null } })],
    "agent_settings.agent_context",
    { a: [3], b: null },
  ],
  [
    "a null removes a field of an MCP server, and the server: so one diff renames it",
    [
      servers({ old: { command: "run", args: ["a"] }, other: { command: "x" } }),
      servers({ old: { args: null } }),
      servers({ old: null, new: { command: "run", cwd: null } }),
    ],
    "agent_settings.mcp_config",
    { other: { command: "x" }, new: { command: "run" } },
  ],
  [
    "an MCP server that becomes a remote one loses its command",
    [
      servers({ a: { transport: "stdio", command: "run", env: { A: "1" } } }),
      servers({ a: { transport: "http", url: "http://x/" } }),
    ],
    "agent_settings.mcp_config",
    { a: { transport: "http", url: "http://x/" } },
  ],
  [
    "conversation settings replace key by key",
    [
      { conversation_settings_diff: { hook_config: { stop: [], session_end: [] } } },
      { conversation_settings_diff: { hook_config: { stop: [] }, confirmation_mode: true } },
    ],
    "conversation_settings",
    {
      schema_version: 1,
      confirmation_mode: true,
      security_analyzer: "llm",
      hook_config: { stop: [] },
    },
  ],
  [
    "file discovery is kept for each directory",
    [
      preferences({ workspace_file_discovery: { "/a": { maxFiles: 1 } } }),
      preferences({ workspace_file_discovery: { "/b": { maxFiles: 2 } }, language: "de" }),
    ],
    "misc_settings.app_preferences.workspace_file_discovery",
    { "/a": { maxFiles: 1 }, "/b": { maxFiles: 2 } },
  ],
])("settings: %s", async (_, diffs, path, expected) => {
  const { call } = await openTestSettings();
  // One after the other, since a later diff works on what the earlier ones have left: in the
  // rename, `args` goes first, then the old server.
  for (const diff of diffs) await call("PATCH /api/settings", diff);
  expect(await call("GET /api/settings")).toHaveProperty(path, expected);
});

test("settings: a diff of the wrong shape changes nothing", async () => {
  const { call } = await openTestSettings();
  const before = await call("GET /api/settings");
  // The persona alone would be valid. It is refused together with the wrong model, which the
  // comparison with `before` at the end proves.
  expect(await call("PATCH /api/settings", agent({ persona: "x", llm: { model: 5 } }))).toEqual({
    status: 422,
    detail: expect.stringContaining("agent_settings.llm.model"),
  });
  // A body without any diff gets a 400, unlike a diff of the wrong shape, which gets a 422.
  expect(await call("PATCH /api/settings", {})).toMatchObject({ status: 400 });
  // A huge number, one below the range and a fraction must all lead to the same readable message.
  for (const diff of [
    { conversation_settings_diff: { max_iterations: 1e20 } },
    { conversation_settings_diff: { max_iterations: 0 } },
    agent({ condenser: { max_size: 5.5 } }),
  ]) {
    expect(await call("PATCH /api/settings", diff)).toMatchObject({
      status: 422,
      detail: expect.stringContaining("must be a whole number"),
    });
  }
  expect(await call("GET /api/settings")).toEqual(before);
});

test("an MCP server that is added or removed once more stays as it is", async () => {
  const { call } = await openTestSettings();
  const server = { command: "run", env: { KEY: "hush" } };
  const shown = { command: "run", env: { KEY: "**********" } };
  // The second, identical request must answer like the first, so a client may repeat it without
  // harm.
  for (const _ of ["first", "again"]) {
    expect(await call("POST /api/settings/mcp/a", server)).toEqual(shown);
  }
  // The same name with another config is a conflict: once without `env`, once with only the value
  // of the key changed. As answers show that value masked, the comparison has to look at the real
  // one.
  for (const other of [{ command: "run" }, { ...server, env: { KEY: "other" } }]) {
    expect(await call("POST /api/settings/mcp/a", other)).toMatchObject({ status: 409 });
  }
  for (const _ of ["first", "again"]) {
    expect(await call("DELETE /api/settings/mcp/a")).toEqual({ success: true });
  }
});

describe("secrets", () => {
  /** One in each kind of place, all with the same beginning. */
  async function saveSecrets({ call }: Awaited<ReturnType<typeof openTestSettings>>) {
    // The values run from hush-1 to hush-10, so one search for "hush" finds a leak of any of them,
    // while the number still tells which place it came from.
    await call("PUT /api/settings/secrets", { name: "TOKEN", value: "hush-1" });
    await call("PATCH /api/settings", {
      agent_settings_diff: {
        llm: { api_key: "hush-2", aws_secret_access_key: "hush-3" },
        verification: { critic_api_key: "hush-4" },
        mcp_config: {
          env: { command: "run", env: { KEY: "hush-5" } },
          web: {
            url: "http://x/",
            headers: { "X-Key": "hush-6" },
            auth: {
              strategy: "oauth2",
              authentication: { client_secret: "hush-7" },
              state: { tokens: { access_token: "hush-8" } },
            },
          },
        },
      },
    });
    await call("POST /api/profiles/work", { llm: { model: "openai/x", api_key: "hush-9" } });
    await call("POST /api/llm/provider-connections", {
      display_name: "Team",
      provider: "openai",
      api_key: "hush-10",
      base_url: null,
    });
  }

  test("are readable neither on disk nor in answers, and survive a round trip", async () => {
    const settings = await openTestSettings();
    const { call, directory, forConversations } = settings;
    await saveSecrets(settings);

    // Goes through whatever the folder holds, not just the known files, so a file added later is
    // checked as well. The mask 0o777 drops the bits for the file type and leaves the permissions,
    // which must allow the owner alone to read and write.
    for (const name of await readdir(directory)) {
      expect(await readFile(join(directory, name), "utf8")).not.toContain("hush");
      expect((await stat(join(directory, name))).mode & 0o777).toBe(0o600);
    }
    const masked = await call("GET /api/settings");
    const encrypted = await call("GET /api/settings", null, { "x-expose-secrets": "encrypted" });
    // The profile is asked for in encrypted form too, the other two lists in their usual form.
    const others = [
      await call("GET /api/settings/secrets"),
      await call("GET /api/profiles/work", null, { "x-expose-secrets": "encrypted" }),
      await call("GET /api/llm/provider-connections"),
    ];
    expect(JSON.stringify([masked, encrypted, others])).not.toContain("hush");
    expect(masked).toMatchObject({
      llm_api_key_is_set: true,
      agent_settings: {
        llm: { api_key: "**********" },
        mcp_config: { env: { command: "run", env: { KEY: "**********" } } },
      },
    });

    // What was read comes back in a save, masked or encrypted: both mean "unchanged".
    for (const answer of [masked, encrypted]) {
      const { agent_settings } = answer as { agent_settings: object };
      // Neither the mask nor the encrypted text may be stored as if it were a new key; the checks
      // below expect the plain value still to be hush-2 after both saves.
      await call("PATCH /api/settings", { agent_settings_diff: agent_settings });
    }
    // A function rather than a value: each call looks at the settings anew, and the last check
    // needs something to call in order to catch the error.
    const access = () => forConversations.modelAccess(forConversations.llmOfAgent(""));
    expect(access()?.apiKey).toBe("hush-2");
    expect(forConversations.secret("TOKEN")).toBe("hush-1");
    expect(await call("GET /api/settings/secrets/TOKEN")).toBe("hush-1");

    // An empty text removes the key, whereas the mask leaves it as it is.
    await call("PATCH /api/settings", agent({ llm: { api_key: "" } }));
    expect(await call("GET /api/settings")).toMatchObject({ llm_api_key_is_set: false });
    expect(access).toThrow("no API key");
  });

  test("of another key count as not set, and nothing of them is lost", async () => {
    const first = await openTestSettings();
    await saveSecrets(first);
    const { directory } = first;
    // Same folder, different key: this server can read the files but not decrypt the secrets in
    // them.
    const other = await openTestSettings({ directory, secretKey: "second key" });
    // Ten secrets are unreadable, yet only two warnings may appear.
    expect(other.warnings).toHaveLength(2);
    expect(other.forConversations.secret("TOKEN")).toBeNull();
    // What isn't secret, such as the address of the MCP server, stays readable.
    expect(await other.call("GET /api/settings")).toMatchObject({
      llm_api_key_is_set: false,
      agent_settings: { llm: { api_key: null }, mcp_config: { web: { url: "http://x/" } } },
    });
    // This save rewrites the file while the key in it can't be decrypted. The first server must
    // still find hush-2 afterwards, so the unreadable value has to be written back untouched.
    await other.call("PATCH /api/settings", agent({ persona: "x" }));
    const kept = first.forConversations;
    expect(kept.modelAccess(kept.llmOfAgent(""))?.apiKey).toBe("hush-2");
  });
});

test("of a file with slips only these are left out, and a copy of it is kept", async () => {
  const { call, directory, warnings } = await openTestSettings();
  const file = join(directory, "settings.json");
  // Wrong in here are `llm` as a text, the server `one`, the confirmation mode, the profile with a
  // number as its name, the temperature and the bare text in the list. Everything else has to
  // survive.
  const text = JSON.stringify({
    agent_settings: { llm: "gpt", persona: "x", mcp_config: { one: 1, two: { command: "run" } } },
    conversation_settings: { confirmation_mode: "yes", max_iterations: 7 },
    llm_profiles: [
      { name: 1, config: 2 },
      { name: "work", config: { model: "openai/x", temperature: "hot" } },
      "nothing",
      { name: "home", config: {} },
    ],
    active_llm_profile: "work",
  });
  await writeFile(file, text);
  // "yes" isn't a boolean, and the mode comes out as true: a slip in the file must not switch
  // confirmation off.
  expect(await call("GET /api/settings")).toMatchObject({
    agent_settings: { persona: "x", mcp_config: { two: { command: "run" } } },
    conversation_settings: { confirmation_mode: true, max_iterations: 7 },
  });
  // The profile "work" loses only its temperature and stays active; the two entries that can't be
  // read as profiles disappear.
  const profiles = { active_profile: "work", profiles: [{ name: "work" }, { name: "home" }] };
  expect(await call("GET /api/profiles")).toMatchObject(profiles);
  // One warning for all slips together. The index 1 counts places in the file, where the unusable
  // first entry still stands.
  expect(warnings).toEqual([expect.stringContaining("llm_profiles.1.config.temperature")]);

  // A save writes the cleaned state, so from here on the slips exist only in the copy, which must
  // equal the original text to the letter.
  await call("PATCH /api/settings", agent({ persona: "y" }));
  expect(await call("GET /api/profiles")).toMatchObject(profiles);
  const copy = (await readdir(directory)).find((name) => name.includes("unreadable")) ?? "";
  expect(await readFile(join(directory, copy), "utf8")).toBe(text);

  // Even if a whole section has the wrong type, confirmation stays on.
  await writeFile(file, '{"conversation_settings": 5}');
  expect(await call("GET /api/settings")).toHaveProperty(
    "conversation_settings.confirmation_mode",
    true,
  );
});

test("a file that is no JSON is refused, and stays", async () => {
  const { call, directory } = await openTestSettings();
  const file = join(directory, "settings.json");
  await writeFile(file, '{"agent_settings": ');
  // Reading and writing are refused alike. If the save went through, it would replace a file that
  // somebody could still repair by hand.
  const refusal = { status: 422, detail: expect.stringContaining(`${file} is damaged`) };
  expect(await call("GET /api/profiles")).toEqual(refusal);
  expect(await call("PATCH /api/settings", agent({ persona: "x" }))).toEqual(refusal);
  expect(await readFile(file, "utf8")).toBe('{"agent_settings": ');
  // Secrets have their own file, so the damage to the settings doesn't reach them.
  expect(await call("GET /api/settings/secrets")).toEqual({ secrets: [] });
});

test("what a killed server has left half written doesn't stay", async () => {
  const { directory } = await openTestSettings();
  const [old, fresh] = ["settings.json.1.new", "settings.json.2.new"];
  for (const name of [old, fresh]) await writeFile(join(directory, name), "{");
  // Sets the times of one leftover back to 1970. The other is new and might belong to a server
  // that is writing right now, so it has to stay.
  await utimes(join(directory, old), 0, 0);
  // Opening the same folder again is what cleans up.
  await openTestSettings({ directory });
  // Opening writes `gitconfig`, but no state file before there is something to save.
  expect(await readdir(directory)).toEqual(["gitconfig", fresh]);
});

test("requests at once, to two servers on the same folder, lose no change", async () => {
  const one = await openTestSettings();
  const other = await openTestSettings({ directory: one.directory });
  const names = Array.from({ length: 40 }, (_, index) => `SECRET_${index}`);
  // All 40 requests start without waiting for each other. Odd indexes go to one server and even
  // ones to the other, so a server that wrote back an outdated copy would lose names of its
  // neighbour.
  await Promise.all(
    names.map((name, index) =>
      (index % 2 ? one : other).call("PUT /api/settings/secrets", { name, value: "x" }),
    ),
  );
  // The order counts as well: SECRET_2 has to come before SECRET_10, as in the order of the calls.
  expect(await one.call("GET /api/settings/secrets")).toEqual({
    secrets: names.map((name) => ({ name })),
  });
});

test("workspaces: a known path is replaced in its place", async () => {
  const { call } = await openTestSettings();
  await call("POST /api/workspaces", { workspaces: [{ path: "/a", name: "A" }, { path: "/b" }] });
  await call("POST /api/workspaces/parents", { parents: [{ path: "/" }] });
  // Only "/a" is sent. It keeps its first place with the new name, "/b" stays although it isn't
  // mentioned, and the parents aren't touched.
  const workspaces = [{ path: "/a", name: "new" }];
  expect(await call("POST /api/workspaces", { workspaces })).toEqual({
    workspaces: [{ path: "/a", name: "new" }, { path: "/b" }],
    workspaceParents: [{ path: "/" }],
  });
  expect(await call("DELETE /api/workspaces?path=%2Fa")).toEqual({ deleted: true });
  // Deleting an unknown path is no error; the answer just says that nothing was removed.
  expect(await call("DELETE /api/workspaces?path=%2Fa")).toEqual({ deleted: false });
});
