/*
 * Checks what the clients put on the wire: for a table of operations, the HTTP method, the target
 * with its query, and the body. The clients are built once, on a host with the path `/runtime/1`,
 * and talk to a local recording server. Each row holds a function and not a finished call, so
 * nothing is sent until the loop at the end runs it. That loop empties the record, awaits one
 * operation and compares everything recorded with the row. To cover another operation, add another
 * row.
 */
import { afterAll, expect, test } from "vitest";
import {
  ACPClient,
  AgentProfilesClient,
  AgentServerClient,
  AppBackendClient,
  BashClient,
  ConversationClient,
  ConversationEventsClient,
  FileClient,
  GitClient,
  HooksClient,
  MarketplacesClient,
  MCPClient,
  MetaProfilesClient,
  PluginsClient,
  ProfilesClient,
  ProjectsClient,
  SettingsClient,
  SharedConversationsClient,
  SkillsClient,
  ToolsClient,
  VSCodeClient,
  type UserMessage,
  WorkspacesClient,
} from "../main.ts";
import { startRecordingServer } from "../testing/recording-server.ts";

/**
 * Has to be up before the clients are built, because its `host` is part of their options. The
 * whole table shares it, which is why the loop empties `received` between operations.
 */
const server = await startRecordingServer();
// The listener would otherwise stay open after the last test.
afterAll(() => server.close());

// Deployments put agent servers below a path of their own.
const options = { host: `${server.host}/runtime/1` };
/**
 * Its rows also pin down the encoding. The ids "a" and "b&c" become `ids=a&ids=b%26c`, "a/b"
 * becomes the single segment `a%2Fb`, and a `page_id` of undefined disappears from the query.
 */
const conversation = new ConversationClient(options);
/**
 * The conversation goes into the query as `conversation_id`, not into the path as with
 * `ConversationEventsClient`.
 */
const shared = new SharedConversationsClient(options);
/**
 * Running and starting a command have different routes. Only the row for starting has a
 * `command_id`, and the later calls use that id in their path.
 */
const bash = new BashClient(options);
/**
 * In a query a space is written as "+", so a real plus sign must be escaped: "/my work" becomes
 * `%2Fmy+work` and "/a+b" becomes `%2Fa%2Bb`. In a path segment a space is `%20` instead.
 */
const files = new FileClient(options);
/**
 * The search row proves the renaming: `pageId` goes in and `page_id=2` comes out, behind the other
 * parameters.
 */
const git = new GitClient(options);
const editor = new VSCodeClient(options);
const hooks = new HooksClient(options);
/**
 * Null and undefined differ in a patch. `{ args: null }` has to arrive with its null, while an
 * undefined field would vanish from the JSON.
 */
const settings = new SettingsClient(options);
/**
 * Rows compare neither headers nor answers, so the header for secret exposure is tested in
 * answers.test.ts.
 */
const profiles = new ProfilesClient(options);
const agentProfiles = new AgentProfilesClient(options);
/**
 * The saved config holds an empty text, an empty list and a null, and all three have to reach the
 * server.
 */
const metaProfiles = new MetaProfilesClient(options);
const tools = new ToolsClient(options);
const acp = new ACPClient(options);
const mcp = new MCPClient(options);
const skills = new SkillsClient(options);
/**
 * The row for refreshing has no body, which proves that the time limit is passed as an option and
 * not sent as content.
 */
const plugins = new PluginsClient(options);
const marketplaces = new MarketplacesClient(options);
/**
 * Folders are deleted by a path in the query, `path=%2Fw`. When added, the same entry is wrapped
 * in `workspaces` or in `parents`, depending on the method.
 */
const workspaces = new WorkspacesClient(options);
/**
 * Resolving has two rows because the flag chooses between two routes. The memory row shows that a
 * slash inside a file name opens no further path level.
 */
const projects = new ProjectsClient(options);
/**
 * This one is an HTTP client itself, so its first row calls `get` directly, for a route that
 * `GitClient` has no method for.
 */
const agentServer = new AgentServerClient(options);
/**
 * The type demands the ingress address, but it plays no part in the request: the session is still
 * asked for at `options.host`.
 */
const apps = new AppBackendClient({ ...options, appBackendIngressUrl: server.host });
/**
 * Takes its address as `baseUrl` and is tied to conversation "c", so its row passes only the
 * query. The colons of the timestamp come out as `%3A`.
 */
const events = new ConversationEventsClient({ baseUrl: options.host, conversationId: "c" });

/**
 * Serves as the message to send and, spread before `run`, as the expected body. The field order
 * matters, since bodies are compared as text.
 */
const user: UserMessage = { role: "user", content: [{ type: "text", text: "Hi" }] };
/**
 * `as const` keeps "stdio" a literal type; as a plain string it would not fit a type that lists
 * the allowed transports. The same object is the argument and the expected body, so it has to go
 * out unchanged.
 */
const mcpEntry = { transport: "stdio", command: "npx" } as const;

/** What the operation sends: method and target, and the JSON body. */
const routes: [() => Promise<unknown>, string, unknown?][] = [
  [() => conversation.getConversations(["a", "b&c"]), "GET /api/conversations?ids=a&ids=b%26c"],
  [
    () =>
      conversation.searchConversations({
        limit: 20,
        page_id: undefined,
        sort_order: "UPDATED_AT_DESC",
      }),
    "GET /api/conversations/search?limit=20&sort_order=UPDATED_AT_DESC",
  ],
  [() => conversation.getConversation("a/b"), "GET /api/conversations/a%2Fb"],
  [
    () => conversation.updateConversation("c", { tags: { pinned: "true" } }),
    "PATCH /api/conversations/c",
    { tags: { pinned: "true" } },
  ],
  [() => conversation.deleteConversation("c"), "DELETE /api/conversations/c"],
  [
    () => conversation.sendEvent("c", user, { run: true }),
    "POST /api/conversations/c/events",
    { ...user, run: true },
  ],
  [() => conversation.getEvent("c", "é?"), "GET /api/conversations/c/events/%C3%A9%3F"],
  [() => conversation.getEventCount("c"), "GET /api/conversations/c/events/count"],
  [
    () => conversation.respondToConfirmation("c", { accept: false }),
    "POST /api/conversations/c/confirmation",
    { accept: false },
  ],
  [() => conversation.runConversation("c"), "POST /api/conversations/c/run"],
  [() => conversation.interruptConversation("c"), "POST /api/conversations/c/interrupt"],
  [
    () => conversation.askAgent("c", "Why?"),
    "POST /api/conversations/c/ask_agent",
    { question: "Why?" },
  ],
  [
    () => conversation.startGoal("c", { objective: "Win" }),
    "POST /api/conversations/c/goal",
    { objective: "Win" },
  ],
  [() => conversation.stopGoal("c"), "POST /api/conversations/c/goal/stop"],
  [() => conversation.resumeGoal("c"), "POST /api/conversations/c/goal/resume"],
  [
    () => conversation.updateSecrets("c", { secrets: {} }),
    "POST /api/conversations/c/secrets",
    { secrets: {} },
  ],
  [
    () => conversation.answerAskUser("c", "q", { optionIndex: 0 }),
    "POST /api/conversations/c/ask_user/q/answer",
    { option_index: 0 },
  ],
  [
    () => conversation.react("c", "+1", { targetEventId: "e", removed: false }),
    "POST /api/conversations/c/reactions",
    { emoji: "+1", target_event_id: "e", removed: false },
  ],
  [() => conversation.condenseConversation("c"), "POST /api/conversations/c/condense"],
  [
    () => conversation.forkConversation("c", { from_event_id: "e" }),
    "POST /api/conversations/c/fork",
    { from_event_id: "e" },
  ],
  [() => conversation.getModelRouter("c"), "GET /api/conversations/c/model_router"],
  [
    () => conversation.addModelRouterRoute("c", "fast", "mini"),
    "POST /api/conversations/c/model_router/routes",
    { route_name: "fast", profile_name: "mini" },
  ],
  [
    () => conversation.switchModelRouter("c", "fast"),
    "PATCH /api/conversations/c/model_router",
    { selection: { mode: "manual", manual_route_name: "fast" } },
  ],
  [
    () => conversation.switchAcpModel("c", "m"),
    "POST /api/conversations/c/switch_acp_model",
    { model: "m" },
  ],
  [
    () => conversation.switchAcpEffort("c", "high"),
    "POST /api/conversations/c/switch_acp_effort",
    { effort: "high" },
  ],
  [
    () =>
      events.search({
        limit: 50,
        timestamp__lt: "2026-11-12T10:00:00.000Z",
      }),
    "GET /api/conversations/c/events/search?limit=50&timestamp__lt=2026-11-12T10%3A00%3A00.000Z",
  ],
  [
    () => shared.searchSharedEvents({ conversationId: "c", limit: 100 }),
    "GET /api/shared-events/search?conversation_id=c&limit=100",
  ],
  [
    () => bash.executeCommand({ command: "ls", timeout: 10 }),
    "POST /api/bash/execute_bash_command",
    { command: "ls", timeout: 10 },
  ],
  [
    () => bash.startCommand({ command: "ls", command_id: "1" }),
    "POST /api/bash/commands",
    { command: "ls", command_id: "1" },
  ],
  [() => bash.getCommand("1"), "GET /api/bash/commands/1"],
  [() => bash.stopCommand("1"), "POST /api/bash/commands/1/stop"],
  [
    () => bash.searchEvents({ command_id__eq: "1", sort_order: "TIMESTAMP" }),
    "GET /api/bash/events/search?command_id__eq=1&sort_order=TIMESTAMP",
  ],
  [() => files.getHome(), "GET /api/file/home"],
  [
    () => files.searchSubdirectories("/my work", "p2"),
    "GET /api/file/search_subdirs?path=%2Fmy+work&page_id=p2",
  ],
  [() => files.downloadFile("/a+b"), "GET /api/file/download?path=%2Fa%2Bb"],
  [() => files.downloadTrajectory("c"), "GET /api/conversations/c/trajectory"],
  [() => git.getChanges("/w"), "GET /api/git/changes?path=%2Fw"],
  [() => git.getDiff("/w/a"), "GET /api/git/diff?path=%2Fw%2Fa"],
  [
    () => git.searchRepositories({ provider: "github", limit: 30, pageId: "2" }),
    "GET /api/git/repositories/search?provider=github&limit=30&page_id=2",
  ],
  [() => editor.getStatus(), "GET /api/vscode/status"],
  [() => hooks.loadHooks({ project_dir: "/w" }), "POST /api/hooks", { project_dir: "/w" }],
  [() => settings.getSettings(), "GET /api/settings"],
  [
    () => settings.updateSettings({ agent_settings_diff: { llm: { model: "m" } } }),
    "PATCH /api/settings",
    { agent_settings_diff: { llm: { model: "m" } } },
  ],
  [() => settings.getAgentSchema(), "GET /api/settings/agent-schema"],
  [() => settings.getConversationSchema(), "GET /api/settings/conversation-schema"],
  [() => settings.createMcpServer("git", mcpEntry), "POST /api/settings/mcp/git", mcpEntry],
  [
    () => settings.patchMcpServer("git", { args: null }),
    "PATCH /api/settings/mcp/git",
    { args: null },
  ],
  [() => settings.deleteMcpServer("git"), "DELETE /api/settings/mcp/git"],
  [() => settings.listSecrets(), "GET /api/settings/secrets"],
  [() => settings.getSecret("KEY"), "GET /api/settings/secrets/KEY"],
  [
    () => settings.upsertSecret({ name: "KEY", value: "v" }),
    "PUT /api/settings/secrets",
    { name: "KEY", value: "v" },
  ],
  [() => settings.deleteSecret("KEY"), "DELETE /api/settings/secrets/KEY"],
  [() => settings.listExperimentalFeatures(), "GET /api/settings/experimental"],
  [
    () => settings.updateExperimentalFeature("projects", true),
    "PATCH /api/settings/experimental/projects",
    { enabled: true },
  ],
  [() => profiles.listProfiles(), "GET /api/profiles"],
  [() => profiles.getProfile("a b"), "GET /api/profiles/a%20b"],
  [
    () => profiles.saveProfile("p", { llm: { model: "m" }, include_secrets: true }),
    "POST /api/profiles/p",
    { llm: { model: "m" }, include_secrets: true },
  ],
  [() => profiles.deleteProfile("p"), "DELETE /api/profiles/p"],
  [() => profiles.renameProfile("p", "q"), "POST /api/profiles/p/rename", { new_name: "q" }],
  [() => profiles.activateProfile("p"), "POST /api/profiles/p/activate"],
  [
    () => profiles.validateProfile("p", { llm: {}, include_secrets: false }),
    "POST /api/profiles/p/validate",
    { llm: {}, include_secrets: false },
  ],
  [() => agentProfiles.listAgentProfiles(), "GET /api/agent-profiles"],
  [() => agentProfiles.getAgentProfile("p"), "GET /api/agent-profiles/p"],
  [
    () => agentProfiles.saveAgentProfile("p", { agent_kind: "velquin" }),
    "POST /api/agent-profiles/p",
    { agent_kind: "velquin" },
  ],
  [() => agentProfiles.deleteAgentProfile("p"), "DELETE /api/agent-profiles/p"],
  [
    () => agentProfiles.renameAgentProfile("p", "q"),
    "POST /api/agent-profiles/p/rename",
    { new_name: "q" },
  ],
  [() => agentProfiles.activateAgentProfile("id"), "POST /api/agent-profiles/id/activate"],
  [() => metaProfiles.listMetaProfiles(), "GET /api/meta-profiles"],
  [() => metaProfiles.getMetaProfile("m"), "GET /api/meta-profiles/m"],
  [
    () =>
      metaProfiles.saveMetaProfile("m", {
        classifier_model: "mini",
        prompt_template: "",
        classes: [],
        model_table: null,
      }),
    "POST /api/meta-profiles/m",
    { classifier_model: "mini", prompt_template: "", classes: [], model_table: null },
  ],
  [() => metaProfiles.deleteMetaProfile("m"), "DELETE /api/meta-profiles/m"],
  [() => metaProfiles.activateMetaProfile("m"), "POST /api/meta-profiles/m/activate"],
  [() => tools.getCatalog(), "GET /api/tools/catalog"],
  [
    () => acp.discoverModels({ agent_settings: { agent_kind: "acp", acp_server: "pi" } }),
    "POST /api/acp/discover_models",
    { agent_settings: { agent_kind: "acp", acp_server: "pi" } },
  ],
  [
    () => mcp.testServer({ server: { type: "http", url: "https://mcp.example" } }),
    "POST /api/mcp/test",
    { server: { type: "http", url: "https://mcp.example" } },
  ],
  [() => mcp.getOAuthStatus("j"), "GET /api/mcp/oauth/status/j"],
  [
    () =>
      skills.getSkills({
        load_public: false,
        load_user: true,
        load_project: false,
        load_org: false,
      }),
    "POST /api/skills",
    { load_public: false, load_user: true, load_project: false, load_org: false },
  ],
  [() => plugins.listInstalledPlugins(), "GET /api/plugins/installed"],
  [
    () => plugins.installPlugin({ source: "github:a/b" }),
    "POST /api/plugins/install",
    { source: "github:a/b" },
  ],
  [
    () => plugins.setPluginEnabled("p", false),
    "PATCH /api/plugins/installed/p",
    { enabled: false },
  ],
  [() => plugins.uninstallPlugin("p"), "DELETE /api/plugins/installed/p"],
  [() => plugins.refreshPlugin("p"), "POST /api/plugins/installed/p/refresh"],
  [() => plugins.getPluginsMarketplace(), "GET /api/plugins/marketplace"],
  [
    () => plugins.getPlugins({ load_user: true, load_project: false }),
    "POST /api/plugins",
    { load_user: true, load_project: false },
  ],
  [() => marketplaces.listMarketplaces(), "GET /api/marketplaces"],
  [
    () => marketplaces.updateMarketplace("m", { trusted: true }),
    "PATCH /api/marketplaces/m",
    { trusted: true },
  ],
  [() => marketplaces.removeMarketplace("m"), "DELETE /api/marketplaces/m"],
  [() => marketplaces.refreshMarketplace("m"), "POST /api/marketplaces/m/refresh"],
  [() => marketplaces.getCatalog(), "GET /api/marketplaces/catalog"],
  [
    () => marketplaces.installEntry("m", { kind: "skill", name: "s", force: false }),
    "POST /api/marketplaces/m/install",
    { kind: "skill", name: "s", force: false },
  ],
  [
    () => workspaces.addWorkspaces([{ id: "/w", name: "w", path: "/w" }]),
    "POST /api/workspaces",
    { workspaces: [{ id: "/w", name: "w", path: "/w" }] },
  ],
  [() => workspaces.deleteWorkspace("/w"), "DELETE /api/workspaces?path=%2Fw"],
  [
    () => workspaces.addWorkspaceParents([{ id: "/w", name: "w", path: "/w" }]),
    "POST /api/workspaces/parents",
    { parents: [{ id: "/w", name: "w", path: "/w" }] },
  ],
  [() => workspaces.deleteWorkspaceParent("/w"), "DELETE /api/workspaces/parents?path=%2Fw"],
  [() => projects.updateProject("p", { name: "n" }), "PATCH /api/projects/p", { name: "n" }],
  [() => projects.listConversations("p"), "GET /api/projects/p/conversations"],
  [
    () => projects.setConversationResolved("p", "c", true),
    "POST /api/projects/p/conversations/c/resolve",
  ],
  [
    () => projects.setConversationResolved("p", "c", false),
    "POST /api/projects/p/conversations/c/reopen",
  ],
  [() => projects.removeConversation("p", "c"), "DELETE /api/projects/p/conversations/c"],
  [() => projects.readArtifactText("p", "a b.md"), "GET /api/projects/p/artifacts/a%20b.md"],
  [() => projects.readMemory("p", "notes/a.md"), "GET /api/projects/p/memory/notes%2Fa.md"],
  [
    () => agentServer.get("/api/git/commits", { params: { path: "/w", limit: 50 } }),
    "GET /api/git/commits?path=%2Fw&limit=50",
  ],
  [
    () =>
      agentServer.tavrelExtensions.setEnabled("app", true, {
        revision: "r1",
        secret_refs: ["KEY"],
      }),
    "PATCH /api/tavrel-extensions/installed/app",
    { enabled: true, consent: { revision: "r1", secret_refs: ["KEY"] } },
  ],
  [
    () => agentServer.tavrelExtensions.getBackendStatus("app"),
    "GET /api/tavrel-extensions/installed/app/backend",
  ],
  [
    () => agentServer.tavrelExtensions.revokeBackendSecrets("app"),
    "DELETE /api/tavrel-extensions/installed/app/backend/secrets",
  ],
  [
    () => apps.createAppBackendSession("app"),
    "POST /api/tavrel-extensions/installed/app/backend/session",
  ],
];

// A single test walks the whole table, so the first row that differs ends it and the rows behind
// it are not run.
test("every operation sends what its route takes", async () => {
  // In a row of two elements `body` is undefined, which stands for a request without a body.
  for (const [operation, line, body] of routes) {
    // Empties the same array in place, and does so before the call; otherwise the requests of
    // earlier rows would count for this one.
    server.received.length = 0;
    // One operation at a time, because requests running side by side would mix in the record. The
    // result is ignored, but a rejection fails the test.
    await operation();
    // Takes every recorded request and not just the last, so an operation that sends nothing, or
    // sends twice, fails as well.
    const sent = server.received.map((request) => [request.line, request.body]);
    // With a string as pattern, `replace` changes only the first slash: "GET /api/profiles"
    // becomes "GET /runtime/1/api/profiles". For a row without a body `JSON.stringify` returns
    // undefined, and `??` turns that into the empty text that the server recorded. Fields must
    // stand in the row in the order in which the client sends them.
    expect(sent).toEqual([[line.replace("/", "/runtime/1/"), JSON.stringify(body) ?? ""]]);
  }
});
