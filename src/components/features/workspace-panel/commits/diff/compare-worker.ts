/*
 * Answers each message, a pair of texts, with their comparison.
 */
import { compareTexts, type TextPair } from "./compare-texts.ts";

addEventListener("message", ({ data }: MessageEvent<TextPair>) => {
  postMessage(compareTexts(data));
});
