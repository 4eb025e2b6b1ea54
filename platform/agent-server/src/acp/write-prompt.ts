/*
 * Builds the prompt for an agent's next turn from the history of the conversation. The event last
 * told splits the history: user messages after it become content blocks, and for a new session
 * what lies before it is retold as a shortened transcript. Texts pass through the session's mask
 * on the way.
 */
import type { ContentBlock, PromptCapabilities } from "@agentclientprotocol/sdk";
import type { ConversationEvent, MessageEvent } from "@velquin/agent-server-client";
import { boundedOutput } from "../../../server-kit/src/programs/bounded-output.ts";
import type { AgentSession } from "../agent/agent-session.ts";
import { transcript } from "../agent/transcript.ts";

const MAX_RETOLD_BYTES = 40_000;
const GO_ON = "You were interrupted. Go on with what you were doing.";
/**
 * The `s` flag lets the data run over line breaks.
 */
const DATA_ADDRESS = /^data:(image\/[\w.+-]+);base64,(.*)$/s;

/** Where the part of a history begins that the agent doesn't know of. */
export const findNews = (history: readonly ConversationEvent[], toldUntil: string | null) =>
  toldUntil === null ? 0 : history.findIndex(({ id }) => id === toldUntil) + 1;

export const isForAgent = (event: ConversationEvent): event is MessageEvent =>
  event.kind === "MessageEvent" && event.llm_message.role === "user";

/** All that the agent has to be told now. A new session knows nothing of what went before. */
export function writePrompt(
  session: AgentSession,
  toldUntil: string | null,
  { isNew, takes }: { isNew: boolean; takes: PromptCapabilities | undefined },
): ContentBlock[] {
  const { hide } = session.mask();
  const history = session.history();
  // An id that isn't in the history gives 0 too (-1 + 1), so the whole history then counts as
  // news.
  const start = findNews(history, toldUntil);
  const text = (words: string): ContentBlock => ({ type: "text", text: hide(words) });

  const news = history
    .slice(start)
    .filter(isForAgent)
    .flatMap(({ llm_message: { content }, extended_content: more }) => [...content, ...more])
    .flatMap((part) =>
      part.type === "text" ? text(part.text) : part.image_urls.map((url) => toImage(url, takes)),
    );
  // Without news from the user the agent still needs a prompt, so it is told to go on.
  const prompt = news.length > 0 ? news : [text(GO_ON)];
  if (!isNew) return prompt;

  const context = history.find((event) => event.kind === "SystemPromptEvent");
  // Ends where the news starts, so that no message is told twice.
  const before = retell(history.slice(0, start), hide);
  return [
    ...[context?.dynamic_context?.text, before].flatMap((words) => (words ? text(words) : [])),
    ...prompt,
  ];
}

function retell(history: readonly ConversationEvent[], hide: (text: string) => string): string {
  // Secrets are hidden before the cut, since half of one would no longer be recognised.
  const words = hide(transcript(history));
  if (!words) return "";
  const short = boundedOutput(MAX_RETOLD_BYTES);
  short.add(Buffer.from(words));
  return `This conversation began earlier. What was said so far:\n${short.text()}`;
}

function toImage(url: string, takes: PromptCapabilities | undefined): ContentBlock {
  const [, mimeType, data] = DATA_ADDRESS.exec(url) ?? [];
  // A picture goes along only as a data address and only if the agent takes images. Otherwise a
  // text stands for it, which names the address unless that holds the data itself.
  if (mimeType && data && takes?.image) return { type: "image", mimeType, data };
  return {
    type: "text",
    text: mimeType
      ? "[The user has added a picture, which you can't see.]"
      : `[The user has added a picture: ${url}]`,
  };
}
