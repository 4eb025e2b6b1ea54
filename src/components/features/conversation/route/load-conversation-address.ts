import { type ClientLoaderFunctionArgs, redirect } from "react-router";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { findCachedConversation } from "#/hooks/conversations/cached-conversations.ts";
import { queryClient } from "#/query-client-config.ts";
import { toHyphenatedId } from "#/utils/conversations/to-hyphenated-id.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/** Clouds may write ids as they like: what the page has read of them tells. */
const toServerId = (id: string): string =>
  offers(getActiveBackend().backend, "sandboxes")
    ? (findCachedConversation(queryClient, id)?.id ?? id)
    : toHyphenatedId(id);

/**
 * Links write a conversation's id with or without hyphens. Before anything is shown, the address gets
 * the id that the server uses, so that caches, drafts and sockets know one for each conversation.
 */
export function loadConversationAddress({
  params: { conversationId = "" },
  url,
}: Pick<ClientLoaderFunctionArgs, "params" | "url">) {
  const id = toServerId(conversationId);
  if (id === conversationId) return null;
  const panel = url.pathname.endsWith("/panel") ? "/panel" : "";
  return redirect(`/conversations/${encodePathSegment(id)}${panel}${url.search}`);
}
