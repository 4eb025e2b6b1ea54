import type { Readable } from "node:stream";
import { ApiError } from "./route.ts";

/** The whole body, unless it is larger than allowed. */
export async function readBytes(body: Readable, maxBytes: number): Promise<Buffer> {
  let chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of body as AsyncIterable<Buffer>) {
    size += chunk.length;
    // The rest is read all the same: who stops in the middle breaks the connection unanswered.
    if (size > maxBytes) chunks = [];
    else chunks.push(chunk);
  }
  if (size > maxBytes) {
    throw new ApiError(413, `The body is larger than ${maxBytes / 1_000_000} MB.`);
  }
  return Buffer.concat(chunks);
}

export const readText = async (body: Readable, maxBytes: number): Promise<string> =>
  (await readBytes(body, maxBytes)).toString("utf8");
