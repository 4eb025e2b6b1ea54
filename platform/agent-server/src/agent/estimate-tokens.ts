/*
 * Estimates a prompt's size from its JSON, tools included, with a flat charge for each picture.
 */
import type { ToolDescription } from "@velquin/agent-server-client";
import type { Prompt } from "../models/model-answer.ts";

const PICTURE_TOKENS = 1500;

/** A rough count, four characters to a token. */
export function estimateTokens(prompt: Prompt, tools: ToolDescription[] = []): number {
  let pictures = 0;
  const text = JSON.stringify([prompt, tools], (key, value: unknown) => {
    // `data` is blanked, as encoded pictures would swamp the count.
    if (key !== "mediaType") return key === "data" ? "" : value;
    pictures += 1;
    return value;
  });
  return Math.ceil(text.length / 4) + pictures * PICTURE_TOKENS;
}
