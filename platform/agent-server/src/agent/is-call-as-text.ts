import type { ModelAnswer } from "../models/model-answer.ts";

/** How models write a call that their server then doesn't know for one. */
const CALL = /(<tool_call>|<function=|\[TOOL_CALLS\])[^`]*$/;

export const isCallAsText = ({ parts, text }: Pick<ModelAnswer, "parts" | "text">): boolean =>
  parts.every((part) => part.type !== "call") && CALL.test(text);
