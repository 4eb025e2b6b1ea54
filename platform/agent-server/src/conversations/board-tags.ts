import { z } from "zod";
import type { NewEvent } from "../agent/agent-session.ts";

type Tags = Record<string, string>;

/**
 * What a conversation is to its project, and what its agent has asked the user. Only this server knows,
 * whatever a client says or leaves out.
 */
const BOARD_TAGS = new Set(["project", "turn", "ask", "resolved", "resolvenote", "prs"]);

export const isBoardTag = (key: string): boolean => BOARD_TAGS.has(key);

export const withoutTags = (tags: Tags, isGone: (key: string) => boolean): Tags =>
  Object.fromEntries(Object.entries(tags).filter(([key]) => !isGone(key)));

/**
 * Whoever is started from a conversation of a project works for it too. A planner doesn't: the user
 * sees it as a part of that conversation.
 */
export const projectOfChild = ({ plannerparent }: Tags, { project }: Tags = {}): Tags =>
  project && !plannerparent ? { project } : {};

/** Not what other conversations say, which arrives in the same way. */
export const isWordOfUser = (event: NewEvent): boolean =>
  event.kind === "AskUserAnswerEvent" ||
  (event.kind === "MessageEvent" && event.source === "user" && !event.sender);

/** The board of a project shows three lines of it. */
const MAX_QUESTION_LENGTH = 1000;

const Question = z.object({ kind: z.string().regex(/^AskUser/), question: z.string() });

/**
 * Keeps in the tags what lists and boards show, so that they have to open no conversation. Gives the
 * same tags when the event changes nothing there.
 */
export function tagsAfter(tags: Tags, event: NewEvent): Tags {
  const asked = Question.safeParse(event.kind === "ActionEvent" && event.action).data;
  if (asked) return { ...tags, ask: asked.question.slice(0, MAX_QUESTION_LENGTH) };
  const isMessage = event.kind === "MessageEvent" && event.source === "user";
  const isAnswer = isWordOfUser(event);
  const isGone = (key: string) =>
    (isMessage && (key === "resolved" || key === "resolvenote")) || (isAnswer && key === "ask");
  return Object.keys(tags).some(isGone) ? withoutTags(tags, isGone) : tags;
}
