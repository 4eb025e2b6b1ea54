import type { Readable } from "node:stream";
import { readText } from "./read-text.ts";
import { ApiError } from "./route.ts";

/** A message with attachments has some 4 MB. */
const MAX_BYTES = 32_000_000;

export const readJson = async (body: Readable): Promise<unknown> =>
  parseJson(await readText(body, MAX_BYTES));

/** Null for an empty body. */
export function parseJson(text: string): unknown {
  if (text === "") return null;
  try {
    return JSON.parse(text);
  } catch {
    throw new ApiError(400, "The body is not valid JSON.");
  }
}
