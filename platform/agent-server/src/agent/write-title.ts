import { asPrompt } from "../models/model-answer.ts";
import type { AgentSession } from "./agent-session.ts";
import { callModel } from "./call-model.ts";
import { messageText } from "./message-text.ts";

const MAX_LENGTH = 60;
const MAX_READ_LENGTH = 4000;

/** What the user has said. The names of attached files stand in paragraphs of their own below it. */
const firstParagraph = (text: string): string => text.trim().split(/\n\s*\n/, 1)[0] ?? "";

/** A short title after the first message of the user; its first words when no model can help. */
export async function writeTitle(session: AgentSession): Promise<string> {
  const message = messageText(session.history().find((event) => event.source === "user"));
  const text = session.mask().hide(message).slice(0, MAX_READ_LENGTH);
  const access = await session.model();
  const written = access
    ? await callModel(session, access, "title", {
        prompt: asPrompt(
          `Write a title of at most six words for a conversation that begins with the message below, in its language. Answer with the title alone.\n\n${text}`,
        ),
      }).then(
        (answer) => answer.text.slice(0, MAX_READ_LENGTH),
        () => "",
      )
    : "";
  return shortenTitle(written || text);
}

/** The beginning of a text in one line, without what models put around it. */
export function shortenTitle(text: string): string {
  const title = firstParagraph(text)
    .replace(/\s+/g, " ")
    .replace(/^["'\s]+|["'.\s]+$/g, "");
  if (title.length <= MAX_LENGTH) return title;
  const lastBlank = title.lastIndexOf(" ", MAX_LENGTH - 1);
  return `${title.slice(0, lastBlank > 0 ? lastBlank : MAX_LENGTH - 1)}…`;
}
