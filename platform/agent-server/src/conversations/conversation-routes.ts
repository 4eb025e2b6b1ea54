/*
 * Builds the HTTP routes by which clients start, list, search, change, fork, delete and download
 * conversations. Handlers parse the input, leave the work to the store or to the conversation
 * itself, and shape the result, often with store.describe. An unknown id in the path ends in a
 * 404, while an unknown one in a list of ids gives null in its place.
 */
import type { ConversationPage, SharedConversation } from "@velquin/agent-server-client";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import type { Plugins } from "../extensions/open-plugins.ts";
import { archiveTrajectory } from "./archive-trajectory.ts";
import { openBeginnings } from "./begin-conversation.ts";
import type { Conversation } from "./conversation.ts";
import { openConversationPages } from "./conversation-pages.ts";
import type { ConversationStore } from "./conversation-store.ts";
import type { PostMessage } from "./post-message.ts";
import { checkTags, parseStartRequest } from "./start-request.ts";

const Update = z.object({ title: z.string().trim().optional(), tags: z.unknown().optional() });
const Fork = z.object({ from_event_id: z.string(), title: z.string().trim().optional() });

/** The callers take an answer without a record as "there is none". */
const missing = () => new ApiError(404, "Not found", null);

export function conversationRoutes(
  store: ConversationStore,
  postMessage: PostMessage,
  plugins: Pick<Plugins, "loadSkills">,
): Route[] {
  const find = (request: ApiRequest): Conversation => {
    const conversation = store.find(request.params.id ?? "");
    if (!conversation) throw missing();
    return conversation;
  };
  const begin = openBeginnings({ store, postMessage, plugins });
  // Made once for all requests, because it remembers the order behind the page ids it has given
  // out.
  const findPage = openConversationPages(store);
  // Takes both spellings, ids=a&ids=b and ids[]=a&ids[]=b; when they are mixed, those without
  // brackets come first.
  const answerIds = ({ query }: ApiRequest) => [...query.getAll("ids"), ...query.getAll("ids[]")];

  return [
    jsonRoute(
      "POST",
      "/api/conversations",
      async (request) => {
        const wanted = parseStartRequest(await request.json());
        return store.describe(await begin(wanted, request.signal));
      },
      201,
    ),
    jsonRoute("GET", "/api/conversations", (request) => {
      const ids = answerIds(request);
      if (ids.length === 0) return store.newestFirst().map(store.describe);
      // The answer has one entry for each id, in the order asked for: a, x, b with x unknown gives
      // a, null, b.
      return ids.map((id) => {
        const conversation = store.find(id);
        return conversation && store.describe(conversation);
      });
    }),
    jsonRoute("GET", "/api/conversations/search", ({ query }): ConversationPage => {
      const { items, next_page_id } = findPage(query);
      // Broken ones have no place in the paged order, so they go out with the first page, the one
      // asked for without a page_id.
      const broken = query.get("page_id") ? [] : store.broken();
      return {
        items: items.map(store.describe),
        next_page_id,
        ...(broken.length > 0 && { broken_items: broken }),
      };
    }),
    jsonRoute("GET", "/api/conversations/:id", (request) => store.describe(find(request))),
    jsonRoute("PATCH", "/api/conversations/:id", async (request) => {
      const { title, tags } = await readBody(request, Update);
      // Looked up after the body has arrived, so that a conversation deleted during that wait is
      // not changed.
      const conversation = find(request);
      // A title of blanks is trimmed to an empty one and counts as not given. Tags are compared
      // with undefined, so that empty ones still reach checkTags.
      if (!title && tags === undefined) throw missing();
      const current = conversation.record.info.tags;
      // checkTags runs while the argument is built: if it throws, the title isn't changed either.
      conversation.change({
        info: {
          ...(title && { title }),
          ...(tags !== undefined && { tags: checkTags(tags, current) }),
        },
      });
      return null;
    }),
    jsonRoute("DELETE", "/api/conversations/:id", async ({ params }) => {
      // Goes by the id and not through find, which doesn't know the broken conversations that can
      // be deleted here too.
      if (!(await store.remove(params.id ?? ""))) throw missing();
      return null;
    }),
    jsonRoute(
      "POST",
      "/api/conversations/:id/fork",
      async (request) => {
        const { from_event_id, title } = await readBody(request, Fork);
        const fork = await store.fork(find(request), from_event_id, title);
        return { ...store.describe(fork), leaf_event_id: from_event_id };
      },
      201,
    ),
    {
      method: "GET",
      path: "/api/conversations/:id/trajectory",
      handle: (request) => ({
        headers: { "Content-Type": "application/zip" },
        body: archiveTrajectory(find(request)),
      }),
    },
    // Who holds the session key may read every conversation, so each of them counts as shared.
    jsonRoute("GET", "/api/shared-conversations", (request) =>
      answerIds(request).map((id): SharedConversation | null => {
        const conversation = store.find(id);
        if (!conversation) return null;
        const { title, tags, agent } = conversation.record.info;
        return {
          title,
          selected_branch: tags.selectedbranch ?? null,
          selected_repository: tags.repository ?? null,
          llm_model: agent.llm.model,
          created_by_user_id: null,
        };
      }),
    ),
  ];
}
