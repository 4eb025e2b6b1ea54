import type { ContentPart } from "@velquin/agent-server-client";

/** The text of a message, letter for letter, so that it can be compared with another. */
export const concatenateTextParts = (content: readonly ContentPart[]): string =>
  content.map((part) => (part.type === "text" ? part.text : "")).join("");
