/*
 * Mocks the agent server's conversation routes, along with shared conversations, model routing and
 * skills. Conversations live in one map that is seeded at load and changed by the create, patch
 * and delete routes; reads go through a summary that fixes the fields sent. Added model routes are
 * kept in a second map under the same ids. Several action routes merely acknowledge the call, and
 * events come from a search helper shared with the cloud mock.
 */
import type {
  AppConversation,
  ConversationInfo,
  ModelRoute,
  ModelRouter,
  ModelRouterSelection,
  SkillRecord,
} from "@velquin/agent-server-client";
import { SKILLS_CATALOG } from "@velquin/extensions/skills";
import { delay, http, HttpResponse, passthrough } from "msw";
import { REPORT } from "./conversation-fixtures.ts";
import { searchMockEvents } from "./event-pages.ts";
import { refuse } from "./refuse.ts";

/**
 * Only these five fields are certain to be present; the summary has to supply null for the others
 * that it sends.
 */
type StoredConversation = Pick<
  ConversationInfo,
  "id" | "title" | "created_at" | "updated_at" | "execution_status"
> &
  Partial<ConversationInfo>;

const loadedAt = Date.now();
const workspace = { working_dir: "/workspace/project" };

/**
 * Returns a pair of id and record, ready for the Map constructor. The details come last, so they
 * can replace the idle status. Ages may be fractions: 0.5 is twelve hours before the load.
 */
const createConversation = (
  id: string,
  title: string,
  ageInDays: number,
  details: Partial<ConversationInfo> = {},
): [string, StoredConversation] => {
  const time = new Date(loadedAt - ageInDays * 86_400_000).toISOString();
  return [
    id,
    { id, title, created_at: time, updated_at: time, execution_status: "idle", ...details },
  ];
};

/**
 * The ids of the last three match event histories in the fixtures, so renaming one would part it
 * from its events.
 */
const conversations = new Map([
  createConversation("1", "My New Project", 0, {
    execution_status: "waiting_for_confirmation",
    tags: { project: "vault", work: "" },
  }),
  createConversation("2", "Repo Testing", 2),
  createConversation("3", "Another Project", 5),
  createConversation("4", "Archived Project", 10, { sandbox_status: "MISSING" }),
  createConversation("5", "Errored Project", 7, { sandbox_status: "ERROR" }),
  createConversation("pagination-local", "Local pagination fixture", 6, { workspace }),
  createConversation("table-demo", "Wide table demo", 1, { workspace }),
  createConversation("tavrel-demo", "Generated tavrel demo", 0.5, { workspace }),
]);

/**
 * Fields that a record lacks are sent as null, because JSON would drop an undefined one and the
 * key would be missing from the answer.
 */
const summarize = (conversation: StoredConversation) => ({
  id: conversation.id,
  title: conversation.title,
  created_at: conversation.created_at,
  updated_at: conversation.updated_at,
  execution_status: conversation.execution_status,
  sandbox_status: conversation.sandbox_status ?? null,
  metrics: conversation.metrics ?? null,
  agent: conversation.agent ?? null,
  workspace: conversation.workspace ?? null,
  tags: conversation.tags ?? null,
});

/**
 * Null for an unknown id lets the list route keep a place for it, while the single route turns it
 * into a 404.
 */
const find = (id: string) => {
  const conversation = conversations.get(id);
  return conversation ? summarize(conversation) : null;
};

/**
 * Kept out of the map, so only the shared route knows it; the ordinary routes treat its id as
 * unknown.
 */
const SHARED_CONVERSATION: Partial<AppConversation> = {
  id: "mobile-safe-area",
  created_by_user_id: null,
  selected_repository: null,
  selected_branch: null,
  git_provider: null,
  title: "Shared mobile conversation",
  pr_number: [],
  llm_model: null,
  metrics: null,
  parent_conversation_id: null,
  sub_conversation_ids: [],
  created_at: "2026-11-01T12:00:00.000Z",
  updated_at: "2026-11-01T12:00:00.000Z",
};

/** Both ways in which clients write a list. */
function readIds(request: Request): string[] {
  // Reads ids[]=1&ids[]=2 as well as ids=1&ids=2. If both occur, the bracketed form wins and the
  // other is ignored.
  const query = new URL(request.url).searchParams;
  const ids = query.getAll("ids[]");
  return ids.length > 0 ? ids : query.getAll("ids");
}

type OfConversation = { conversationId: string };

/**
 * Sends null as the body, unlike the refusal below, which carries a message.
 */
const notFound = () => HttpResponse.json(null, { status: 404 });
const refuseUnknown = () => refuse(404, "Conversation not found");
const succeed = () => HttpResponse.json({ success: true });

/** Takes a record of additions, and keeps nothing of it. */
const acceptAdditions = (path: string, field: string, name: string) =>
  http.post<OfConversation, Record<string, object | undefined>>(
    `*/api/conversations/:conversationId/${path}`,
    async ({ params, request }) => {
      // The conversation is checked before the body, so an unknown id gives 404 even when the
      // additions are empty. After that, a missing field and an empty record both give 400.
      if (!conversations.has(params.conversationId)) return refuseUnknown();
      const body = await request.json();
      return Object.keys(body[field] ?? {}).length > 0
        ? succeed()
        : refuse(400, `${name} required`);
    },
  );

/**
 * By conversation id, with an entry only once a first route has been added.
 */
const routesByConversation = new Map<string, ModelRoute[]>();
/**
 * The selection is echoed and not stored: the answer to a patch shows the one that was sent, and
 * the next read shows auto again.
 */
const describeRouter = (
  id: string,
  selection: ModelRouterSelection = { mode: "auto" },
): ModelRouter => ({
  enabled: true,
  routes: routesByConversation.get(id) ?? [],
  selection,
});

const ROUTER_PATH = "*/api/conversations/:conversationId/model_router";

const modelRouterHandlers = [
  http.get<OfConversation>(ROUTER_PATH, ({ params: { conversationId } }) =>
    conversations.has(conversationId)
      ? HttpResponse.json(describeRouter(conversationId))
      : refuseUnknown(),
  ),
  http.post<OfConversation, { route_name?: string; profile_name?: string }>(
    `${ROUTER_PATH}/routes`,
    async ({ params: { conversationId }, request }) => {
      if (!conversations.has(conversationId)) return refuseUnknown();
      const { route_name, profile_name } = await request.json();
      if (!profile_name) return refuse(400, "Profile name required");
      // Without a route name, or with an empty one, the profile lends its name to the route.
      const name = route_name || profile_name;
      const { routes } = describeRouter(conversationId);
      // Names must be unique within a conversation, but profiles need not be. Adding the profile
      // fast twice without a route name is refused the second time, while a second name for it is
      // accepted.
      if (routes.some((route) => route.name === name)) {
        return refuse(400, "Conversation cannot add this model router route");
      }
      // Writes a new array back, since a conversation without routes was given a temporary empty
      // one; pushing onto that would store nothing.
      routesByConversation.set(conversationId, [...routes, { name, profile_name }]);
      return HttpResponse.json(describeRouter(conversationId));
    },
  ),
  http.patch<OfConversation, { selection?: ModelRouterSelection }>(
    ROUTER_PATH,
    async ({ params: { conversationId }, request }) => {
      if (!conversations.has(conversationId)) return refuseUnknown();
      const { selection } = await request.json();
      return HttpResponse.json(describeRouter(conversationId, selection));
    },
  ),
];

/**
 * The first match answers, so the search path must come before the one with a conversation id,
 * which would otherwise take "search" for an id.
 */
export const conversationHandlers = [
  http.get("*/api/shared-conversations", ({ request }) =>
    HttpResponse.json(
      readIds(request).map((id) => (id === SHARED_CONVERSATION.id ? SHARED_CONVERSATION : null)),
    ),
  ),
  http.get("*/api/shared-events/search", () =>
    HttpResponse.json({ items: [], next_page_id: null }),
  ),
  http.get("*/api/conversations/search", ({ request }) => {
    // Twenty is used only when the parameter is missing.
    const limit = Number(new URL(request.url).searchParams.get("limit") ?? 20);
    // Sorts a copy; the ISO times are all in UTC and therefore compare correctly as text.
    const newestFirst = [...conversations.values()].toSorted((one, other) =>
      other.updated_at.localeCompare(one.updated_at),
    );
    return HttpResponse.json({
      items: newestFirst.slice(0, limit).map(summarize),
      next_page_id: null,
    });
  }),
  http.get("*/api/conversations", ({ request }) => {
    const ids = readIds(request);
    // Without ids the whole map is returned in insertion order. With ids the answer keeps their
    // order and holds null for unknown ones: 2 and 99 give the second conversation and null.
    return HttpResponse.json((ids.length > 0 ? ids : [...conversations.keys()]).map(find));
  }),
  http.get<OfConversation>("*/api/conversations/:conversationId", ({ params }) => {
    const conversation = find(params.conversationId);
    return conversation ? HttpResponse.json(conversation) : notFound();
  }),
  http.post("*/api/conversations", async () => {
    // Called without a number, msw chooses a delay like that of a real server.
    await delay();
    // A whole number from 0 to 99,999 as text, in the style of the numbered samples.
    const id = String(Math.floor(Math.random() * 100_000));
    const now = new Date().toISOString();
    const title = "New Conversation";
    conversations.set(id, {
      id,
      title,
      created_at: now,
      updated_at: now,
      execution_status: "idle",
    });
    // Read back through the summary, so the answer has the same shape as a later read.
    return HttpResponse.json(find(id), { status: 201 });
  }),
  http.patch<OfConversation, { title?: string; tags?: Record<string, string> }>(
    "/api/conversations/:conversationId",
    async ({ params: { conversationId }, request }) => {
      const { title, tags } = await request.json();
      const conversation = conversations.get(conversationId);
      // An unknown conversation and a request with nothing to change get the same 404. An empty
      // title counts as nothing, but an empty tags object counts as a change.
      if (!conversation || (!title && !tags)) return notFound();
      // Tags are replaced as a whole, not merged, so an empty object clears them, while leaving
      // them out keeps the old ones. The new time moves the conversation to the front of the
      // search.
      conversations.set(conversationId, {
        ...conversation,
        title: title || conversation.title,
        tags: tags ?? conversation.tags,
        updated_at: new Date().toISOString(),
      });
      return HttpResponse.json(null);
    },
  ),
  http.delete<OfConversation>("*/api/conversations/:conversationId", ({ params }) =>
    conversations.delete(params.conversationId) ? HttpResponse.json(null) : notFound(),
  ),
  http.get("*/api/conversations/:conversationId/events/count", () => HttpResponse.json(0)),
  http.get<OfConversation>(
    "*/api/conversations/:conversationId/events/search",
    async ({ params, request }) =>
      HttpResponse.json(
        await searchMockEvents(params.conversationId, new URL(request.url).searchParams),
      ),
  ),
  http.post("*/api/conversations/:conversationId/events", () => HttpResponse.json({ ok: true })),
  acceptAdditions("secrets", "secrets", "Secret"),
  acceptAdditions("mcp", "mcp_servers", "MCP server"),
  http.post<OfConversation>("*/api/conversations/:conversationId/switch_llm", ({ params }) =>
    conversations.has(params.conversationId) ? succeed() : refuseUnknown(),
  ),
  ...modelRouterHandlers,
  http.get<OfConversation>(
    "*/api/conversations/:conversationId/workspace/*",
    ({ params, request }) => {
      const { pathname } = new URL(request.url);
      // Only the generated report is mocked; requests for other workspace files go on to the real
      // server.
      if (params.conversationId !== "tavrel-demo" || !pathname.endsWith("/tavrel.md")) {
        return passthrough();
      }
      const headers = { "Content-Type": "text/markdown; charset=utf-8" };
      // Sent as plain Markdown and not through the JSON helper, which would put the text in
      // quotes.
      return new HttpResponse(REPORT, { headers });
    },
  ),
  ...["pause", "interrupt", "run"].map((step) =>
    http.post(`*/api/conversations/:conversationId/${step}`, succeed),
  ),
  http.post("*/api/conversations/:conversationId/ask_agent", () =>
    HttpResponse.json({ response: "Mock agent response" }),
  ),
  http.get("*/api/vscode/url", () => HttpResponse.json({ url: null })),
  http.post("*/api/skills", () => HttpResponse.json({ skills: [] })),
  http.get("*/api/skills/catalog", () => {
    // Reduces the catalog to the fields of a skill record. Entries without triggers get an empty
    // array, and the others get a copy, so the catalog's own arrays are not shared.
    const skills = SKILLS_CATALOG.map(
      ({ name, content, triggers = [], description }): SkillRecord => ({
        name,
        type: "knowledge",
        content,
        triggers: [...triggers],
        source: null,
        description,
        origin: "public",
      }),
    );
    return HttpResponse.json({ skills });
  }),
  http.post("/api/v1/conversations/:conversationId/pending-messages", () =>
    HttpResponse.json({ id: "mock-pending-id", position: 0 }),
  ),
];
