// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { setStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import {
  type ReportedConversation,
  toAppConversation,
  toConversationPage,
} from "./app-conversation.ts";

const time = "2026-01-01T00:00:00Z";
/**
 * The id is longer than five characters, so that the shortening in the default title can be seen.
 */
const bare: ReportedConversation = { id: "abcdefgh", created_at: time, updated_at: time };

const connection = { host: "http://a:1", apiKey: "key" };

// The tests share one conversation id, so metadata that one of them stored would otherwise leak
// into the next.
beforeEach(() => localStorage.clear());

// The title is a space, a zero-width space and a Hangul filler: not empty, yet with nothing to
// see, so the default title takes its place. The null status has to become "idle", and the model
// comes from the default settings because no agent is reported.
test("completes whatever little an agent server tells", () => {
  expect(
    toAppConversation({ ...bare, title: " \u200b\u3164", execution_status: null }, connection),
  ).toMatchObject({
    title: "Conversation abcde",
    agent_kind: "velquin",
    llm_model: DEFAULT_SETTINGS.llm_model,
    execution_status: "idle",
    sandbox_status: null,
    conversation_url: "http://a:1/api/conversations/abcdefgh",
    session_api_key: "key",
    workspace: { working_dir: "workspace/project" },
    metrics: { accumulated_cost: 0, accumulated_token_usage: null },
  });
  const lost = { runtime_status: "missing", can_resume: false };
  for (const [can_resume, status] of [
    [false, "MISSING"],
    [true, "PAUSED"],
  ] as const) {
    // Both rounds report "PAUSED" and a missing runtime. Only when the runtime can't be resumed
    // either does "MISSING" override what the server said.
    const info = { ...bare, runtime_info: { ...lost, can_resume }, sandbox_status: "PAUSED" };
    expect(toAppConversation(info, connection).sandbox_status).toBe(status);
  }
});

test("whoever runs the conversation never gets the key of the backend that the user went to", () => {
  const local = { id: "a", name: "", host: "http://b:1", apiKey: "secret", kind: "local" } as const;
  setRegisteredBackends(() => [local]);
  // This connection has no key, while the registered backend has one. The options that are built
  // from the record must keep the record's own host and must not fill the gap with "secret".
  const record = toAppConversation(bare, { host: "http://hosted:1" });
  const { conversation_url: conversationUrl, session_api_key: sessionApiKey } = record;
  expect(getAgentServerClientOptions({ conversationUrl, sessionApiKey })).toMatchObject({
    host: "http://hosted:1",
    apiKey: undefined,
  });
});

test("the browser knows the repository better than the tags, unless it knows nothing", () => {
  const tags = {
    repository: "acme/app",
    selectedbranch: "main",
    gitprovider: "gitea",
    workspace: "/w",
  };
  // A stored null counts as knowing nothing, so the repository comes from the tag, while the
  // stored "next" wins over the tag's "main". The provider ends up null because "gitea" is not
  // among the accepted ones.
  setStoredConversationMetadata(bare.id, { selected_repository: null, selected_branch: "next" });
  expect(toAppConversation({ ...bare, tags }, connection)).toMatchObject({
    selected_repository: "acme/app",
    selected_branch: "next",
    git_provider: null,
    selected_workspace: "/w",
  });
  // Now the browser knows a repository but no provider, so the provider still comes from the tag,
  // which this time holds an accepted one.
  setStoredConversationMetadata(bare.id, { selected_repository: "acme/web" });
  const forgejo = { ...tags, gitprovider: "forgejo" };
  expect(toAppConversation({ ...bare, tags: forgejo }, connection)).toMatchObject({
    selected_repository: "acme/web",
    git_provider: "forgejo",
  });
});

test("shows the model that an ACP agent really runs", () => {
  const agent = {
    kind: "ACPAgent",
    acp_server: "codex",
    acp_model: " gpt ",
    llm: { model: "acp-managed" },
  };
  // The runtime name is only the "acp-managed" placeholder and the runtime id is blank, so the
  // configured " gpt " is used, trimmed. Among the models, a blank name is replaced by the id, and
  // the entry with an empty id is dropped.
  const info = {
    ...bare,
    agent,
    current_model_name: "acp-managed",
    current_model_id: " ",
    available_models: [{ model_id: "gpt", name: " " }, { model_id: "" }],
    available_efforts: [{ value: "high" }],
  };
  expect(toAppConversation(info, connection)).toMatchObject({
    agent_kind: "acp",
    acp_server: "codex",
    llm_model: "gpt",
    acp_available_models: [{ id: "gpt", label: "gpt" }],
    acp_available_efforts: [{ value: "high", label: "High" }],
  });
  // With no configured model either, the result is null and not the default model, since nobody
  // knows what the agent runs. The tag's "own" wins over the "codex" that the agent itself names.
  const undecided = { ...info, agent: { ...agent, acp_model: null }, tags: { acpserver: "own" } };
  expect(toAppConversation(undecided, connection)).toMatchObject({
    acp_server: "own",
    llm_model: null,
  });
});

test("the list leaves out the conversations that only plan for another", () => {
  // Only the first item names a parent. An empty tag counts as none, so the second item stays in
  // the list.
  const items = [
    { ...bare, tags: { plannerparent: "x" } },
    { ...bare, tags: { plannerparent: "" } },
  ];
  const page = toConversationPage({ items, next_page_id: "2" }, connection);
  expect(page.items).toHaveLength(1);
  expect(page.next_page_id).toBe("2");
});
