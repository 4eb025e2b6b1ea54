/*
 * Records the user's answer to a question of the agent, then posts it as a chat message that sets
 * the agent to work. The question is found in the feed by its id, and the events from there on
 * tell whether it is still open. The checks come before the append, so a refused answer leaves no
 * event behind.
 */
import type { AskUserAnswerEvent, ConversationEvent } from "@velquin/agent-server-client";
import { z } from "zod";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { isWordOfUser } from "./board-tags.ts";
import type { Conversation } from "./conversation.ts";
import { postMessage } from "./post-message.ts";

const Question = z.object({
  kind: z.string().regex(/^AskUser/),
  question: z.string(),
  options: z.array(z.object({ label: z.string() })).default([]),
});

export const Answer = z.object({
  option_index: z.number().int().nullish(),
  text: z.string().nullish(),
});

/** Stores the user's answer to a question of the agent, and tells the agent. */
export async function answerQuestion(
  conversation: Conversation,
  askId: string,
  answer: z.infer<typeof Answer>,
): Promise<AskUserAnswerEvent> {
  const { feed } = await conversation.open();
  // An unknown id gives the index just past the last event, so `event` is undefined and the 404
  // below follows.
  const number = feed.numberOf(askId) ?? feed.events.length;
  const event = feed.events[number];
  const asked = Question.safeParse(event?.kind === "ActionEvent" && event.action).data;
  if (!asked) throw new ApiError(404, "There is no such question.");
  if (feed.events.slice(number).some((later) => closes(later, askId))) {
    throw new ApiError(409, "This question is no longer open. Write a message instead.");
  }
  const index = answer.option_index ?? null;
  // Null means that no option was chosen, undefined that the index fits none: with two options,
  // index 2 gives undefined and so a 400.
  const label = index === null ? null : asked.options[index]?.label;
  const text = answer.text?.trim() || null;
  if (label === undefined) throw new ApiError(400, "The question has no such option.");
  if (!label && !text) throw new ApiError(400, "The answer needs an option or a text.");

  // Nothing is awaited between the check for an open question and this append, so of two answers
  // at once the second finds the first one's event and gets the 409.
  const stored = feed.append({
    kind: "AskUserAnswerEvent",
    source: "user",
    ask_id: askId,
    option_index: index,
    option_label: label,
    text,
  });
  const words = [`[Answer to your question "${asked.question}"]`, label, text];
  await postMessage(
    conversation,
    {
      role: "user",
      content: [{ type: "text", text: words.filter(Boolean).join("\n") }],
      run: true,
    },
    `conversation:${conversation.record.info.id}`,
  );
  return stored as AskUserAnswerEvent;
}

/** The next question takes the place of an open one, and so does an answer in the chat. */
function closes(event: ConversationEvent, askId: string): boolean {
  // The observation that belongs to the question itself has its id as `action_id` and must not
  // close it.
  return (
    isWordOfUser(event) ||
    (event.kind === "ObservationEvent" &&
      event.observation.kind.startsWith("AskUser") &&
      event.action_id !== askId)
  );
}
