/*
 * Checks the request that starts a conversation, from both ends. One test sends it to a running
 * agent server with a real repository, and reads from the events what the agent was told and did.
 * The others mostly call the synchronous builder with small variations on shared minimal inputs,
 * and compare the fields that come out. The last two cover starts that must fail: one whose
 * backend changes midway, and one with plugin parameters.
 */
import { execFileSync } from "node:child_process";
import { mkdir, mkdtemp, realpath, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import {
  ConversationClient,
  ConversationEventsClient,
  type ConversationSettings,
} from "@velquin/agent-server-client";
import { expect, onTestFinished, test, vi } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import {
  getAgentServerClientOptions,
  getConversationClientOptions,
} from "#/api/agent-server-config.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { hasPluginParameters } from "#/utils/extensions/has-plugin-parameters.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import {
  buildStartConversationRequest,
  buildStartConversationRequestWithEncryptedSettings,
  type StartConversationOptions,
  type StartConversationSurroundings,
} from "./start-conversation-request.ts";

/** A repository with an uncommitted change, and with a hook for every start. */
async function openRepository(): Promise<string> {
  // Resolves symbolic links, since the system's temporary folder can itself be one and git reports
  // resolved paths.
  const directory = await realpath(await mkdtemp(join(tmpdir(), "repository-")));
  // Registered before the git commands, so the folder goes away even if one of them fails.
  onTestFinished(() => rm(directory, { recursive: true, force: true }));
  const git = (...args: string[]) => execFileSync("git", ["-C", directory, ...args]);
  git("init", "--quiet");
  await writeFile(join(directory, "notes.txt"), "committed");
  git("add", ".");
  // The identity is given for this one command, so the commit works on a machine without a git
  // configuration.
  git("-c", "user.name=Test", "-c", "user.email=test@test", "commit", "--quiet", "-m", "First");
  // Changed after the commit: a worktree made from the commit still reads `committed`, while the
  // folder itself reads `in progress`. The first test tells the two apart by this.
  await writeFile(join(directory, "notes.txt"), "in progress");

  // Its output, `hooked` and a line break, is what the first test looks for among the events.
  const hooks = { session_start: [{ hooks: [{ type: "command", command: "echo hooked" }] }] };
  await mkdir(join(directory, ".velquin"));
  await writeFile(join(directory, ".velquin", "hooks.json"), JSON.stringify(hooks));
  return directory;
}

/** Waits for the end of the agent's turn, and gives all that has happened. */
async function readTurn(client: ConversationClient, conversationId: string) {
  // A failed expectation makes `waitFor` try again, until the status is right or ten seconds have
  // passed.
  await vi.waitFor(async () => {
    const { execution_status } = await client.getConversation(conversationId);
    expect(execution_status).toBe("finished");
  }, 10_000);
  const options = getConversationClientOptions({ conversationId });
  const events = new ConversationEventsClient({ ...options, conversationId });
  return (await events.search({ limit: 100 })).items;
}

test("an agent server starts the conversation as the user set it up, and the agent answers", async () => {
  const { backend, setInfo } = await openTestAgentServer();
  // The services called below are given no backend, so it has to be registered before them.
  setRegisteredBackends(() => [backend]);
  // An empty record of services suffices for the block that the system prompt is searched for.
  await setInfo({ runtime_services: { services: {} } });
  // The value has seven characters. The command prints its length, which proves that the secret
  // arrived without showing it.
  await SecretsService.createSecret("TOKEN", "a value");
  const llm = { model: "rehearsal/rehearsal" };
  await ProfilesService.saveProfile("fast", { llm, include_secrets: true });
  const { active_agent_profile_id } = await AgentProfilesService.listProfiles();
  const repository = await openRepository();
  const conversationId = randomUUID();

  // The query names a skill in its first line and holds a shell command in its second. It stands
  // in double quotes, not backticks, so `${#TOKEN}` reaches the shell untouched. The override
  // `fast` must win over the active profile's own LLM, which the started conversation is checked
  // for.
  const request = await buildStartConversationRequestWithEncryptedSettings({
    settings: DEFAULT_SETTINGS,
    query: "/fix-ci\nrun: cat notes.txt; printf ' %s %s' $(git branch --show-current) ${#TOKEN}",
    workingDir: repository,
    hooksProjectDir: repository,
    approveHooks: async () => true,
    conversationId,
    agentProfileId: active_agent_profile_id ?? "",
    agentProfileKind: "velquin",
    llmProfileOverride: "fast",
  });
  const client = new ConversationClient(getAgentServerClientOptions());
  const started = await client.createConversation(request);
  expect(started).toMatchObject({ id: conversationId, agent: { llm } });

  const events = await readTurn(client, conversationId);
  const told = events.find(({ kind }) => kind === "SystemPromptEvent");
  // The `s` flag lets `.*` run across lines. The pattern also fixes the order: services first,
  // then the skill, then the secret's name.
  expect(told).toMatchObject({
    dynamic_context: { text: expect.stringMatching(/<RUNTIME_SERVICES>.*- fix-ci.*TOKEN/s) },
  });
  expect(events).toMatchObject(
    expect.arrayContaining([
      expect.objectContaining({ kind: "HookExecutionEvent", stdout: "hooked\n" }),
    ]),
  );
  // Events without an observation give an empty list and vanish. The match against a list of one
  // then also proves that the agent ran a single command.
  const seen = events.flatMap((event) => ("observation" in event ? event.observation : []));
  // `committed` comes from the worktree's file, the branch is the default prefix `velquin/` with
  // the conversation's id, and 7 is the length of `a value`.
  const output = `committed velquin/${conversationId} 7`;
  expect(seen).toMatchObject([{ content: [{ text: output }] }]);
  const answer = { role: "assistant", content: [{ text: "I have followed your instructions." }] };
  // The answer is the last event but one.
  expect(events.at(-2)).toMatchObject({ llm_message: answer });
});

/**
 * The least that a launch must state; the tests below spread it and add what they are about.
 */
const options: StartConversationOptions = {
  settings: DEFAULT_SETTINGS,
  hooksProjectDir: null,
  agentProfileId: "profile",
  agentProfileKind: "velquin",
};
/**
 * A server that has nothing to say: no settings, secrets, hooks or choice of skills.
 */
const surroundings: StartConversationSurroundings = {
  conversationSettings: {},
  secrets: [],
  workspaceHooks: null,
  skillEnablement: null,
};

test("asks for no more than the user has chosen", () => {
  const plain = buildStartConversationRequest(options, surroundings);
  // The round trip through JSON drops undefined fields, as sending the request would. What remains
  // must match exactly, so a new field that is sent by default fails here.
  const { client_tools, ...request } = JSON.parse(JSON.stringify(plain));
  expect(request).toEqual({
    agent_profile_id: "profile",
    workspace: { kind: "LocalWorkspace", working_dir: "workspace/project" },
    confirmation_policy: { kind: "NeverConfirm" },
    max_iterations: 500,
    stuck_detection: true,
    autotitle: true,
    worktree: true,
    tags: { clientsource: "agenttavrel" },
  });
  // The names are compared in order, and a further tool would fail the match.
  const names = ["tavrel_ui_control", "launch_child_conversation", "request_secret"];
  expect(client_tools).toMatchObject(names.map((name) => ({ name })));
});

test("passes on the settings that the server doesn't assume by itself", () => {
  const build = (conversationSettings: ConversationSettings) =>
    buildStartConversationRequest(options, { ...surroundings, conversationSettings });
  const risky = { kind: "ConfirmRisky", threshold: "HIGH", confirm_unknown: true };
  const module = { tavrel_ui: "old", tavrel_ui_control: "old", launch_child_conversation: "old" };
  // Each pair holds stored settings and the fields expected from them. Zero iterations is a whole
  // number and passes, while a budget of zero isn't above zero and counts as no limit. An empty
  // branch prefix differs from the default and is sent, but the default itself is not. A stored
  // first message and stored plugins have no effect, because those two come from the launch.
  for (const [settings, expected] of [
    [
      { max_iterations: 0, max_budget_per_run: 0 },
      { max_iterations: 0, max_budget_per_run: undefined },
    ],
    [
      { confirmation_mode: true, security_analyzer: "llm" },
      { confirmation_policy: risky, security_analyzer: { kind: "LLMSecurityAnalyzer" } },
    ],
    [
      { confirmation_mode: true, security_analyzer: "pattern" },
      {
        confirmation_policy: { kind: "AlwaysConfirm" },
        security_analyzer: { kind: "PatternSecurityAnalyzer" },
      },
    ],
    [
      { worktree_base: "default_branch", worktree_branch_prefix: "velquin/" },
      { worktree_options: undefined },
    ],
    [
      { worktree_base: "ref", worktree_branch_prefix: "" },
      { worktree_options: { base: "ref", branch_prefix: "" } },
    ],
    [{ container_browser: true, container_memory: null }, { container: undefined }],
    [{ container_browser: false, container_cpus: 2 }, { container: { browser: false, cpus: 2 } }],
    [{ tool_module_qualnames: module }, { tool_module_qualnames: undefined }],
    [
      { tool_module_qualnames: { ...module, own: "a.b" } },
      { tool_module_qualnames: { own: "a.b" } },
    ],
    [
      { initial_message: "stored", plugins: ["stored"] },
      { initial_message: undefined, plugins: undefined },
    ],
  ] as [ConversationSettings, object][]) {
    expect(build(settings)).toMatchObject(expected);
  }
});

test("each kind of agent learns in its own way that it sets up an automation", () => {
  // The spaces around the query and the first two tags are there to be changed: the text gets
  // trimmed, the source is replaced, and `done` becomes `draft`. The edit id has to survive.
  const setup: StartConversationOptions = {
    ...options,
    query: " Hello ",
    conversationInstructions: "Be brief.",
    automationSetup: true,
    automationSetupTags: { clientsource: "other", automationsetup: "done", automationeditid: "7" },
    automationSetupContext: "The form is empty.",
  };
  const own = buildStartConversationRequest(setup, surroundings);
  expect(own.client_tools.at(-1)?.name).toBe("automation_form_update");
  // Anchored at the end, as the form's state is the last paragraph of the suffix.
  expect(own.agent_launch_additions?.system_message_suffix_append).toMatch(
    /\n\nThe form is empty\.$/,
  );
  expect(own.initial_message?.content).toEqual([{ type: "text", text: "Hello\n\nBe brief." }]);
  const tags = { clientsource: "agenttavrel", automationsetup: "draft", automationeditid: "7" };
  expect(own.tags).toEqual(tags);

  // The skills given here must win over those in the settings.
  const acp = buildStartConversationRequest(
    { ...setup, agentProfileKind: "acp", acpServer: "codex" },
    { ...surroundings, skillEnablement: { enabledSkills: ["debugging"] } },
  );
  expect(acp).toMatchObject({ client_tools: [], tags: { ...tags, acpserver: "codex" } });
  // No suffix at all: the setup texts go to the platform's own agents, and these surroundings name
  // no services or router.
  expect(Object.keys(acp.agent_launch_additions ?? {})).toEqual(["skills"]);
  expect(acp.agent_launch_additions?.skills).toMatchObject([{ name: "debugging" }]);
  // The form's state, which the other agent found in its system message, stands here between the
  // query and the instructions.
  const text = "Hello\n\nThe form is empty.\n\nBe brief.";
  expect(acp.initial_message?.content).toEqual([{ type: "text", text }]);
});

test("a server that runs in containers decides on the folder", () => {
  const docker = { ...surroundings, executionRuntime: "docker" };
  // Both the folder and the worktree are asked for, and neither request is honoured.
  const request = buildStartConversationRequest(
    { ...options, workingDir: "/a", worktree: true },
    docker,
  );
  expect(request).toMatchObject({
    workspace: { kind: "DockerExecutionWorkspace", working_dir: "/workspace" },
    worktree: false,
  });
});

test("writes no request from what two backends have said", async () => {
  const { backend } = await openTestAgentServer();
  const other = { ...backend, id: "other", apiKey: "the other's key" };
  // The callback replaces the registered backend while the relay is in use, so the backend at the
  // end isn't the one that the start began with.
  const relay = await openTestRelay(backend, () => setRegisteredBackends(() => [other]));
  setRegisteredBackends(() => [relay.backend]);
  await expect(buildStartConversationRequestWithEncryptedSettings(options)).rejects.toThrow(
    i18n.t(I18nKey.CONVERSATION$START_ENVIRONMENT_CHANGED),
  );
});

test("refuses a plugin's parameters before anything is asked", async () => {
  // With no backend registered, a request sent before the check would have nowhere to go.
  setRegisteredBackends(() => []);
  const plugins = [{ source: "github:a/b", parameters: { key: 1 } }];
  const start = buildStartConversationRequestWithEncryptedSettings({ ...options, plugins });
  await expect(start).rejects.toThrow(i18n.t(I18nKey.LAUNCH$PARAMETERS_UNSUPPORTED_LOCAL));

  // Missing, null and empty parameters all count as none.
  const none = [
    { source: "a" },
    { source: "b", parameters: null },
    { source: "c", parameters: {} },
  ];
  expect(hasPluginParameters(none)).toBe(false);
});
