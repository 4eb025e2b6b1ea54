import type { Readable } from "node:stream";
import { readText } from "./read-text.ts";
import { ApiError } from "./route.ts";

/** A message with attachments has some 4 MB. */
const MAX_BYTES = 32_000_000;

/** Null for an empty body. */
export async function readJson(body: Readable): Promise<unknown> {
  const text = await readText(body, MAX_BYTES);
  if (text === "") return null;
  try {
    return JSON.parse(text);
  } catch {
    throw new ApiError(400, "The body is not valid JSON.");
  }
}
