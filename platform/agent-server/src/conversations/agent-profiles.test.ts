/*
 * Checks what an agent profile makes of a conversation: the tools, skills, prompt, model, critic
 * and condenser that its agent gets, and also the notes, sign-in and commit name it works with.
 * `open` starts a server and an endpoint that gives the scripted replies in turn, so a test lists
 * them in the order in which agent, classifier, critic or side question will ask. `saveModel` ties
 * a model to that endpoint; `converse` saves the profile, starts a conversation with it, speaks
 * and waits for the end. The tests then look at the events of the conversation, or at the requests
 * that the endpoint has received.
 */
import type {
  AgentProfileDraft,
  ConversationEvent,
  LlmConfig,
  StartConversationRequest,
} from "@velquin/agent-server-client";
import {
  AgentProfilesClient,
  MetaProfilesClient,
  SettingsClient,
} from "@velquin/agent-server-client";
import { randomUUID } from "node:crypto";
import { mkdir, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import {
  openTestEndpoint,
  streamed,
  toolCall,
  type TestReply,
} from "../models/open-test-endpoint.ts";
import { eventually, openTestServer } from "../open-test-server.ts";

/** A server whose LLM profiles, named after their models, are all answered by one endpoint. */
async function open(...replies: TestReply[]) {
  const endpoint = await openTestEndpoint(...replies);
  onTestFinished(endpoint.close);
  const server = await openTestServer({ control: true });
  const options = { host: server.host, apiKey: "the key" };
  const agents = new AgentProfilesClient(options);

  return {
    ...server,
    requests: endpoint.requests,
    settings: new SettingsClient(options),
    routers: new MetaProfilesClient(options),
    // The given settings come last, so that a test can replace the endpoint's address too, as the
    // one with a subscription does with a `base_url` of null.
    saveModel: (name: string, llm: LlmConfig = {}) =>
      server.profiles.saveProfile(name, {
        llm: { model: name, base_url: endpoint.access.baseUrl, stream: true, ...llm },
        include_secrets: true,
      }),
    /** Starts a conversation with an agent of this kind, and gives what happened until it has closed. */
    async converse(
      text: string,
      profile: AgentProfileDraft = { agent_kind: "velquin", llm_profile_ref: "rehearsal" },
      /** Before it come so many messages. */
      { earlier = 0, request = {} as Partial<StartConversationRequest> } = {},
    ) {
      await agents.saveAgentProfile("tested", profile);
      const { profiles } = await agents.listAgentProfiles();
      // A conversation is started with the id of a profile, while saving goes by its name, so the
      // id is looked up in the list.
      const agent_profile_id = profiles.find(({ name }) => name === "tested")?.id ?? "";
      // With titles on, the agent's model could be asked for one as well, a second after the
      // message. That request would use up a scripted reply and shift the indexes into `requests`.
      const { id } = await server.start({ agent_profile_id, autotitle: false, ...request });
      const { durable } = await server.watch(id);
      const content = [{ type: "text" as const, text: "Hm." }];
      for (let count = 0; count < earlier; count += 1) {
        // Without a run the message just joins the history, and no scripted reply is spent on it.
        await server.client.sendEvent(id, { role: "user", content }, { run: false });
      }
      await server.say(id, text);
      const events = () => durable().map(({ event }) => event);
      // An error ends the wait as well, since some tests are about runs that fail. It has to be
      // the last event, so that what the run wrote before it is there to be looked at.
      await eventually(() => {
        expect(events().at(-1)).toHaveProperty("value", expect.stringMatching(/finished|error/));
      });
      return { id, events: events() };
    },
  };
}

const observations = (events: ConversationEvent[]) =>
  events.flatMap((event) => (event.kind === "ObservationEvent" ? [event.observation] : []));

test("an agent has what its profile gives it, and nothing else", async () => {
  // The profile below doesn't list `terminal`, so this call has to come back to the model as an
  // error. The run goes on after it and takes the second reply.
  const server = await open(
    streamed([toolCall("terminal", { command: "touch done" })]),
    streamed([{ content: "I can't." }]),
  );
  await server.saveModel("small", { temperature: 0.2, top_p: 0.9 });
  for (const path of [
    "extensions/skills/shipped",
    "extensions/skills/unwanted",
    ".agents/skills/own",
    ".agents/skills/off",
    "work/.agents/skills/off-here",
  ]) {
    await mkdir(join(server.directory, path), { recursive: true });
    await writeFile(join(server.directory, path, "SKILL.md"), "How to do it");
  }
  const { events } = await server.converse("Do it.", {
    agent_kind: "velquin",
    llm_profile_ref: "small",
    tools: [
      { name: "grep", params: {} },
      { name: "file_editor", params: {} },
    ],
    persona: "You are a librarian.",
    system_message_suffix: "Whisper.",
    public_skills: ["shipped"],
    disabled_skills: ["off", "off-here"],
  });

  const [first] = server.requests;
  expect(first).toMatchObject({ model: "small", temperature: 0.2, top_p: 0.9 });
  const tools = first?.tools as { function: { name: string } }[];
  // The profile names just `grep` and `file_editor`. The other four come with them, and the order
  // is not that of the profile.
  expect(tools.map((tool) => tool.function.name)).toEqual([
    "file_editor",
    "grep",
    "think",
    "ask_user",
    "finish",
    "invoke_skill",
  ]);
  const prompt = String(first?.messages[0]?.content);
  // With the flag `s` a dot also matches line breaks, so this checks the order across the whole
  // prompt: persona first, then the rule about secrets, then the suffix, then the working
  // directory.
  expect(prompt).toMatch(
    /^You are a librarian\..*Never print a secret.*Whisper\..*working directory/s,
  );
  expect(prompt).not.toContain("software engineer");
  // The skill files have no description, so their lines end after the colon, which is what the
  // pattern looks for. Of the five, `unwanted` is missing because `public_skills` doesn't name it,
  // and `off` because it is disabled. `off-here` is disabled too, but stays, since it lies in the
  // working folder.
  expect(prompt.match(/(?<=^- )[\w-]+(?=: $)/gm)).toEqual(["off-here", "own", "shipped"]);
  expect(events).toContainEqual(
    expect.objectContaining({ kind: "AgentErrorEvent", error: 'There is no tool "terminal".' }),
  );
});

test("the agent's model also answers what is asked on the side", async () => {
  // The run takes the first reply and ends; the second is left for the side question.
  const server = await open(streamed([{ content: "Hello." }]), streamed([{ content: "Halfway." }]));
  await server.saveModel("small");
  const { id } = await server.converse("Hi.", { agent_kind: "velquin", llm_profile_ref: "small" });
  expect(await server.client.askAgent(id, "How far are you?")).toEqual({ response: "Halfway." });
});

// The first answer has text and a code fence around its JSON, and writes the profile "fast" in
// capitals; it must be understood all the same. The second names a profile that doesn't exist, so
// the agent stays with "careful" and gets an error as the tool's result.
test.each([
  {
    answer: 'Hm. ```json\n{"model": "FAST", "reason": "small talk"}\n```',
    next: "fast",
    outcome: { model: "fast", chosen_class: "small talk", active_model: "fast", is_error: false },
  },
  {
    answer: '{"model": "unknown"}',
    next: "careful",
    outcome: {
      is_error: true,
      error: 'The model stays as it is. There is no LLM profile "unknown".',
    },
  },
])("a router lets $next go on when its classifier says $answer", async (given) => {
  const { answer, next, outcome } = given;
  // The task itself contains a placeholder. It must reach the classifier as it stands, which shows
  // that text put into the template is not filled in a second time.
  const task = "Say {{ model_table }}";
  const server = await open(
    streamed([toolCall("route_task_to_model", { task })]),
    streamed([{ content: answer }]),
    streamed([{ content: "Hello." }]),
  );
  for (const name of ["careful", "fast", "judge"]) await server.saveModel(name);
  await server.routers.saveMetaProfile("router", {
    classifier_model: "judge",
    prompt_template: "One of\n{{model_table}}\nfor: {{ instance_text }}",
    model_table: "- Fast: cheap",
    classes: [],
  });
  const { id, events } = await server.converse(task, {
    agent_kind: "velquin",
    llm_profile_ref: "careful",
    enable_classify_and_switch_llm_tool: true,
  });

  // One endpoint answers for all three profiles, so the model in each request is what tells who
  // was asked: the agent, then the classifier, then whichever model goes on.
  expect(server.requests.map(({ model }) => model)).toEqual(["careful", "judge", next]);
  expect(server.requests[1]?.messages).toEqual([
    { role: "user", content: `One of\n- Fast: cheap\nfor: ${task}` },
  ]);
  const [observation] = observations(events);
  expect(observation).toMatchObject({ kind: "ClassifyAndSwitchLLMObservation", ...outcome });
  expect((await server.client.getConversation(id)).agent.llm.model).toBe(next);

  // A renamed profile is still the same one.
  await server.profiles.renameProfile(next, "renamed");
  await server.say(id, "Again");
  // The profile has a new name but still holds the model `next`, so the fourth request, at index
  // 3, must carry that model.
  await eventually(() => expect(server.requests.map(({ model }) => model)[3]).toBe(next));
});

test("tools that may work at once do, and a critic sends poor work back", async () => {
  // Each command makes its own file and then waits for the other's. Run one after the other, the
  // first would wait in vain until its timeout and not exit with 0.
  const meet = (mine: string, other: string) => ({
    command: `touch ${mine}; until [ -e ${other} ]; do sleep 0.05; done`,
    timeout: 5,
  });
  // Parts of a streamed reply that share an index belong to the same tool call, so the second call
  // needs an index of its own.
  const [second] = toolCall("terminal", meet("b", "a")).tool_calls as object[];
  const server = await open(
    streamed([toolCall("terminal", meet("a", "b")), { tool_calls: [{ ...second, index: 1 }] }]),
    streamed([{ content: "Done." }]),
    streamed([{ content: '{"score": 0.2, "missing": "tests"}' }]),
    streamed([{ content: "Tested." }]),
    streamed([{ content: '{"score": 0.9}' }]),
  );
  await server.saveModel("small");
  const { events } = await server.converse("Do it.", {
    agent_kind: "velquin",
    llm_profile_ref: "small",
    tool_concurrency_limit: 2,
    verification: { critic_enabled: true, enable_iterative_refinement: true },
  });
  expect(observations(events)).toMatchObject([{ exit_code: 0 }, { exit_code: 0 }]);
  const ratings = events.flatMap((event) =>
    "critic_result" in event ? [event.critic_result?.score] : [],
  );
  expect(ratings).toEqual([0.2, 0.9]);
  // Requests 0 and 1 are the agent's and 2 is the critic's, so 3 is the agent's next turn, which
  // must end with what the critic found missing.
  expect(JSON.stringify(server.requests[3]?.messages.at(-1))).toContain("Missing: tests.");
});

test.each([
  [{ enabled: true, max_size: 30 }, ["condenser", "agent"]],
  [{ enabled: false, max_size: 30 }, ["agent"]],
])("a long history is condensed as the profile says: %j", async (condenser, callers) => {
  const answer = streamed([{ content: "Fine." }]);
  const server = await open(answer, answer);
  await server.saveModel("small");
  const profile = { agent_kind: "velquin", llm_profile_ref: "small", condenser } as const;
  // Thirty earlier messages and this one make 31, which is over the `max_size` of 30. With the
  // condenser off, the second scripted reply is left over.
  const { id } = await server.converse("Well?", profile, { earlier: 30 });
  const { stats } = await server.client.getConversation(id);
  expect(Object.keys(stats?.usage_to_metrics ?? {}).sort()).toEqual(callers.sort());
});

test("what an agent notes is known to the next one, but no file from elsewhere", async () => {
  const server = await open();
  const prompt = async (request: Partial<StartConversationRequest> = {}) => {
    // The agent writes this file when it gets the message, so a conversation leaves a note for the
    // next one. Its own system prompt is the first event, from before the note was written.
    const text = "write: .velquin/memory/MEMORY.md\nTests: npm run t";
    const { events } = await server.converse(text, undefined, { request });
    const [first] = events;
    return first?.kind === "SystemPromptEvent" ? (first.dynamic_context?.text ?? "") : "";
  };
  expect(await prompt()).not.toContain(".velquin/memory");

  await server.settings.updateSettings({
    agent_settings_diff: { agent_context: { load_memory: true } },
  });
  await mkdir(join(server.directory, "work", ".velquin", "memory"), { recursive: true });
  await writeFile(join(server.directory, "key.md"), "a private key");
  // The link lies among the notes but leads out of their folder, so its content must not get into
  // the prompt.
  await symlink(
    join(server.directory, "key.md"),
    join(server.directory, "work", ".velquin", "memory", "key.md"),
  );
  const known = await prompt();
  expect(known).toContain("## MEMORY.md\nTests: npm run t");
  expect(known).not.toContain("a private key");

  const conversation_id = randomUUID();
  // This folder is new and has no notes of its own, yet its agent must know those that were left
  // in `work`.
  const working_dir = `work/${conversation_id.replaceAll("-", "")}`;
  const ownFolder = { kind: "LocalWorkspace", working_dir } as const;
  expect(await prompt({ conversation_id, workspace: ownFolder })).toContain("Tests: npm run t");
});

test("a profile that a subscription pays for works once the user has signed in", async () => {
  const server = await open();
  const llm: LlmConfig = { auth_type: "subscription", base_url: null };
  await server.saveModel("gpt-5.2", llm);
  const profile = { agent_kind: "velquin", llm_profile_ref: "gpt-5.2" } as const;
  const ask = async (method: string, path: string, body: unknown = {}) => {
    const answer = await server.ask(method, path, { body: JSON.stringify(body) });
    return answer.json();
  };
  const signIn = "/api/llm/subscription/openai/device";

  expect(await ask("POST", `${signIn}/start`)).toHaveProperty("detail");
  // With one pending poll, the first poll below still says that nothing is connected, and the
  // second says that it is.
  await ask("PUT", "/api/stand-in/state", { subscription: { pending_polls: 1 } });
  const { events } = await server.converse("Hello", profile);
  expect(events).toContainEqual(
    expect.objectContaining({ detail: expect.stringContaining("Connect your ChatGPT") }),
  );

  const { device_code } = await ask("POST", `${signIn}/start`);
  expect(await ask("POST", `${signIn}/poll`, { device_code })).toMatchObject({ connected: false });
  expect(await ask("POST", `${signIn}/poll`, { device_code })).toMatchObject({ connected: true });
  const { events: later } = await server.converse("Hello", profile);
  expect(JSON.stringify(later)).toContain("You said: Hello");
});

test("a new installation says that it has no language model", async () => {
  const server = await openTestServer({ isNew: true });
  const { id } = await server.start();
  const { durable, reaches } = await server.watch(id);
  await server.say(id, "Hello");
  await reaches("error");
  expect(durable().map(({ event }) => event)).toContainEqual(
    expect.objectContaining({ detail: expect.stringContaining("No language model is set up yet") }),
  );

  // The profile is saved and activated while the conversation is open, and the same conversation
  // must then get from its error to a finished run.
  const llm = { model: "rehearsal/rehearsal" };
  await server.profiles.saveProfile("mine", { llm, include_secrets: true });
  await server.profiles.activateProfile("mine");
  await server.say(id, "Hello again");
  await reaches("finished");
});

// In the second case the name and address in the preferences don't count as a choice, so git's own
// name wins. Git has no address configured there and takes `EMAIL` if it is set, or else the
// address from the preferences.
test.each([
  ["the user has chosen", "Ada", "ada@example.com", "Ada <ada@example.com>"],
  [
    "git knows",
    "velquin",
    "agent@velquin.example",
    `Grace <${process.env.EMAIL || "agent@velquin.example"}>`,
  ],
])("an agent commits in the name that %s", async (_who, name, email, expected) => {
  // Also where git is to leave out the settings of the whole machine, in whose place ours stand.
  vi.stubEnv("GIT_CONFIG_NOSYSTEM", "1");
  onTestFinished(() => void vi.unstubAllEnvs());
  const server = await open();
  const app_preferences = { git_user_name: name, git_user_email: email };
  await server.settings.updateSettings({ misc_settings_diff: { app_preferences } });
  // `HOME` is moved to the working folder first, so that the global setting is written there and
  // not into the configuration of whoever runs the tests.
  const { events } = await server.converse(
    "run: export HOME=$PWD; git config --global user.name Grace; git var GIT_AUTHOR_IDENT; git var GIT_COMMITTER_IDENT",
  );
  // Splitting at a text that occurs twice gives three parts: one occurrence is for the author, one
  // for the committer.
  expect(JSON.stringify(observations(events)).split(expected)).toHaveLength(3);
});
