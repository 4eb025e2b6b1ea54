/*
 * Loads the conversations shared within an organisation page by page and hands them out as one
 * flat list. The cache keeps the pages as the server sent them; joining and converting them to
 * list items happens in the select step. On a backend that doesn't offer accounts the query has no
 * function to run and stays without data.
 */
import { skipToken, useInfiniteQuery } from "@tanstack/react-query";
import type { Page } from "@velquin/agent-server-client";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import {
  searchSharedConversations,
  type SharedConversationSummary,
} from "#/api/cloud/conversation-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { AppConversation } from "#/types/app-conversation.ts";

/** Nothing is known of how it runs: that is its owner's alone. */
function toSharedConversationListItem(shared: SharedConversationSummary): AppConversation {
  // The fields set to null or to a fixed value are needed by the type of a list item, but the
  // summary isn't asked for them. A field added to AppConversation has to be decided on here too.
  return {
    id: shared.id,
    created_by_user_id: shared.created_by_user_id,
    selected_repository: shared.selected_repository,
    selected_branch: shared.selected_branch,
    git_provider: shared.git_provider,
    title: shared.title,
    pr_number: shared.pr_number,
    tags: shared.tags,
    llm_model: shared.llm_model,
    metrics: shared.metrics,
    created_at: shared.created_at,
    updated_at: shared.updated_at,
    sub_conversation_ids: shared.sub_conversation_ids,
    parent_conversation_id: shared.parent_conversation_id,
    public: true,
    trigger: null,
    execution_status: null,
    sandbox_status: null,
    conversation_url: null,
    session_api_key: null,
    sandbox_id: null,
    selected_workspace: null,
    workspace: { working_dir: "" },
    active_profile: null,
    launched_agent_profile: null,
    agent_kind: "velquin",
    acp_server: null,
    acp_available_models: null,
    acp_current_effort: null,
    acp_available_efforts: null,
  };
}

/** A conversation that changes while the pages load can stand in two of them. */
function joinPages({ pages }: { pages: Page<SharedConversationSummary>[] }): AppConversation[] {
  // A Map keeps the order of first insertion. Pages with a, b and then b, c give a, b, c, and b
  // keeps what the earlier page said of it.
  const byId = new Map<string, AppConversation>();
  for (const shared of pages.flatMap(({ items }) => items)) {
    if (!byId.has(shared.id)) byId.set(shared.id, toSharedConversationListItem(shared));
  }
  return [...byId.values()];
}

/** What the members of the active organisation share with one another. */
export function useSharedConversations() {
  const { backend, orgId } = useActiveBackend();
  return useInfiniteQuery({
    queryKey: CONVERSATION_QUERY_KEYS.shared(backend.id, orgId),
    queryFn: offers(backend, "accounts")
      ? ({ pageParam }) => searchSharedConversations({ pageId: pageParam })
      : skipToken,
    initialPageParam: null as string | null,
    // Null ends the list: no further page is offered then. Any other value comes back to the query
    // function as pageParam.
    getNextPageParam: ({ next_page_id }) => next_page_id,
    select: joinPages,
  });
}
