import type { Readable } from "node:stream";
import { ApiError } from "./route.ts";

/** A message with attachments has some 4 MB. */
const MAX_BYTES = 32_000_000;

/** Null for an empty body. */
export async function readJson(body: Readable): Promise<unknown> {
  let chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of body as AsyncIterable<Buffer>) {
    size += chunk.length;
    // The rest is read all the same: who stops in the middle breaks the connection unanswered.
    if (size > MAX_BYTES) chunks = [];
    else chunks.push(chunk);
  }
  if (size > MAX_BYTES) {
    throw new ApiError(413, `The body is larger than ${MAX_BYTES / 1_000_000} MB.`);
  }
  if (size === 0) return null;
  try {
    return JSON.parse(Buffer.concat(chunks).toString("utf8"));
  } catch {
    throw new ApiError(400, "The body is not valid JSON.");
  }
}
