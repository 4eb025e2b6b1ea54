/*
 * Turns the last events of a conversation into the ending of its run, one function for a
 * conversation that finished and one for one that broke off. Both rely on the events coming newest
 * first, since each search takes its first match. The success path looks only at what came after
 * the user last spoke, so an answer to an earlier message is not taken for this one.
 */
import type { ConversationEvent } from "@velquin/agent-server-client";
import { boundedText } from "../../../server-kit/src/programs/bounded-output.ts";
import type { Ending } from "./work.ts";

const MAX_SUMMARY_BYTES = 8000;

/** What has come of a conversation that is finished, by its last events, the newest first. */
export function readOutcome(events: ConversationEvent[]): Ending {
  // With no event of the user, findIndex gives -1, which the shift turns into 4294967295, so slice
  // keeps all events.
  const sinceUser = events.slice(0, events.findIndex(isFromUser) >>> 0);
  const actions = sinceUser.flatMap((event) => (event.kind === "ActionEvent" ? event.action : []));
  const finish = actions.find(({ kind }) => kind === "FinishAction");
  const question = actions.find(({ kind }) => kind === "AskUserAction");
  // The agent's own status wins; a question without one counts as blocked.
  const status = finish?.status ?? (question && "blocked");
  // In order of preference; empty texts are passed over.
  const words = [finish?.message, question?.question, ...sinceUser.map(wordsOf)];
  const summary = words.find((text): text is string => typeof text === "string" && text !== "");
  return {
    status: "COMPLETED",
    details: {
      finishResponse: {
        ...(status !== undefined && { status }),
        outcome_summary: boundedText(summary ?? "", MAX_SUMMARY_BYTES),
      },
    },
  };
}

const isFromUser = ({ kind, source }: ConversationEvent): boolean =>
  source === "user" && (kind === "MessageEvent" || kind === "AskUserAnswerEvent");

const wordsOf = (event: ConversationEvent): string =>
  event.kind === "MessageEvent" && event.source === "agent"
    ? event.llm_message.content.map((part) => (part.type === "text" ? part.text : "")).join("\n")
    : "";

/** Why a conversation could not go on, by the same events. */
export function readFailure(events: ConversationEvent[]): Ending {
  const error = events.find(({ kind }) => kind === "ConversationErrorEvent");
  // Without an error event both stay empty, and the general sentence below is used.
  const { detail = "", code = "" } = error?.kind === "ConversationErrorEvent" ? error : {};
  // Only the page has the text to such a key.
  const isKey = /^[A-Z_]+\$[A-Z_]+$/.test(detail);
  return {
    status: "FAILED",
    error: isKey ? `The language model has failed (${code}).` : detail || "The agent has failed.",
    ...(code && { details: { statusDetail: { code } } }),
  };
}
