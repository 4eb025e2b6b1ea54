/*
 * Answers the single endpoint through which the page reaches a cloud backend. The wanted cloud
 * path arrives in the request body and is taken apart here: two paths need their query and are
 * handled first, and the rest are looked up in a table of fixed answers. One sample conversation
 * serves both the search and the lookup by id.
 */
import type { AppConversation } from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";
import { searchMockEvents } from "./event-pages.ts";

const createdAt = new Date(Date.now() - 6 * 86_400_000).toISOString();
const MODEL = "velquin/claude-haiku-4-5-20251001";

const CONVERSATION: Partial<AppConversation> = {
  id: "pagination-cloud",
  created_by_user_id: null,
  selected_repository: null,
  selected_branch: null,
  git_provider: null,
  title: "Cloud pagination fixture",
  trigger: null,
  pr_number: [],
  llm_model: MODEL,
  metrics: null,
  created_at: createdAt,
  updated_at: createdAt,
  execution_status: "idle",
  conversation_url: null,
  session_api_key: null,
  sandbox_id: null,
  workspace: { working_dir: "/workspace/project" },
  public: false,
  sub_conversation_ids: [],
};

/**
 * Keyed by the bare path, without a query, as the handler looks it up after parsing.
 */
const ANSWERS: Partial<Record<string, object>> = {
  "/api/v1/app-conversations/search": { items: [CONVERSATION], next_page_id: null },
  "/api/v1/settings": {
    llm_model: MODEL,
    llm_base_url: "",
    llm_api_key: null,
    llm_api_key_set: false,
    search_api_key_set: false,
    agent: "VelquinAgent",
    language: "en",
    user_consents_to_analytics: false,
    provider_tokens_set: { github: "" },
  },
  "/api/keys/current": {
    id: "mock-key",
    name: "Mock key",
    org_id: "org-1",
    user_id: "user-1",
    auth_type: "api_key",
  },
  "/api/organizations": {
    items: [{ id: "org-1", name: "Mock Org", is_personal: true }],
    current_org_id: "org-1",
  },
  // In a personal organisation both ids are the same.
  "/api/organizations/org-1/me": { org_id: "org-1", user_id: "org-1" },
  "/api/authenticate": { ok: true },
};

/** A cloud as the page reaches it: through its agent server. */
export const cloudProxyHandlers = [
  http.post<never, { path?: string }>("*/api/cloud-proxy", async ({ request }) => {
    const { path = "/" } = await request.json();
    // The base is there only so that a relative path can be parsed; no request goes to it.
    const { pathname, searchParams } = new URL(path, "https://cloud.example");
    const ids = searchParams.getAll("ids");
    if (pathname === "/api/v1/app-conversations" && ids.length > 0) {
      // Returns one entry per requested id in the same order, with null for unknown ones, so the
      // caller can match by position.
      return HttpResponse.json(ids.map((id) => (id === CONVERSATION.id ? CONVERSATION : null)));
    }
    if (pathname === "/api/v1/conversation/pagination-cloud/events/search") {
      return HttpResponse.json(await searchMockEvents("pagination-cloud", searchParams));
    }
    // An unlisted path gets an empty object with status 200, not an error.
    return HttpResponse.json(ANSWERS[pathname] ?? {});
  }),
];
