import type { Readable } from "node:stream";
import { ApiError } from "./route.ts";

/** The whole body, unless it is larger than allowed. */
export async function readBytes(body: AsyncIterable<Buffer>, maxBytes: number): Promise<Buffer> {
  // Kept as they come, chunks of one byte each would take two hundred times their size.
  let bytes = Buffer.alloc(0);
  let size = 0;
  for await (const chunk of body) {
    const start = size;
    size += chunk.length;
    // The rest is read all the same: who stops in the middle breaks the connection unanswered.
    if (size > maxBytes) {
      bytes = Buffer.alloc(0);
      continue;
    }
    if (size > bytes.length) {
      const longer = Buffer.allocUnsafe(Math.min(maxBytes, Math.max(size, 2 * bytes.length)));
      bytes.copy(longer);
      bytes = longer;
    }
    chunk.copy(bytes, start);
  }
  if (size > maxBytes) {
    throw new ApiError(413, `The body is larger than ${maxBytes / 1_000_000} MB.`);
  }
  return bytes.subarray(0, size);
}

export const readText = async (body: Readable, maxBytes: number): Promise<string> =>
  (await readBytes(body, maxBytes)).toString("utf8");
