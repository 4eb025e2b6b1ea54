/*
 * Serves a conversation's events over HTTP: it takes in messages, reactions and answers, and lets
 * clients count, search and fetch what is stored. Reads and reactions open the conversation and
 * work on its feed, while messages and answers are handed on to `postMessage` and
 * `answerQuestion`.
 */
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { Answer, answerQuestion } from "./answer-question.ts";
import type { ConversationStore } from "./conversation-store.ts";
import { findConversation } from "./find-conversation.ts";
import type { PostMessage } from "./post-message.ts";
import { searchEvents } from "./search-events.ts";
import { Message } from "./start-request.ts";

/**
 * Taking a reaction back is an event of its own with `removed` set, so a body without that field
 * adds one.
 */
const Reaction = z.object({
  emoji: z.enum(["eyes", "+1", "white_check_mark", "tada", "thinking_face", "heart"]),
  target_event_id: z.string(),
  removed: z.boolean().default(false),
});

export function eventRoutes(store: ConversationStore, postMessage: PostMessage): Route[] {
  const openFeed = async (request: ApiRequest) =>
    (await findConversation(store, request).open()).feed;

  return [
    jsonRoute("POST", "/api/conversations/:id/events", async (request) => {
      const message = await readBody(request, Message);
      await postMessage(findConversation(store, request), message);
      return { ok: true };
    }),
    jsonRoute("GET", "/api/conversations/:id/events/count", async (request) => {
      return (await openFeed(request)).events.length;
    }),
    jsonRoute("GET", "/api/conversations/:id/events/search", async (request) => {
      return searchEvents(await openFeed(request), request.query);
    }),
    jsonRoute("GET", "/api/conversations/:id/events/:event_id", async (request) => {
      const feed = await openFeed(request);
      const number = feed.numberOf(request.params.event_id ?? "");
      // The first event has number 0, so this has to compare with undefined and not test for a
      // falsy value.
      if (number === undefined) throw new ApiError(404, "There is no such event.");
      // The parent is simply the event before: number 5 gets the id of number 4, and number 0
      // finds nothing and goes without `parent_id`.
      const parent = feed.events[number - 1];
      return { ...feed.events[number], ...(parent && { parent_id: parent.id }) };
    }),
    jsonRoute("POST", "/api/conversations/:id/reactions", async (request) => {
      const reaction = await readBody(request, Reaction);
      const feed = await openFeed(request);
      // Checked before the append, so that a reaction to an unknown event never gets into the
      // history.
      if (feed.numberOf(reaction.target_event_id) === undefined) {
        throw new ApiError(404, "There is no such event to react to.");
      }
      return feed.append({ kind: "ReactionEvent", source: "user", ...reaction });
    }),
    jsonRoute("POST", "/api/conversations/:id/ask_user/:ask_id/answer", async (request) => {
      const answer = await readBody(request, Answer);
      const conversation = findConversation(store, request);
      return answerQuestion(conversation, request.params.ask_id ?? "", answer);
    }),
    jsonRoute("GET", "/api/shared-events/search", async ({ query }) => {
      // The id comes from the query here, which `findConversation` does not read.
      const conversation = store.find(query.get("conversation_id") ?? "");
      if (!conversation) throw new ApiError(404, "Conversation not found");
      return searchEvents((await conversation.open()).feed, query);
    }),
  ];
}
