import type { IncomingMessage } from "node:http";
import { isBenignSocketError } from "./proxy-utils.ts";

/** Reads a whole body into memory. One that passes the limit, in bytes, ends the connection. */
export async function readRequestBody(request: IncomingMessage, limit: number): Promise<Buffer> {
  const pieces: Buffer[] = [];
  let size = 0;
  try {
    for await (const piece of request as AsyncIterable<Buffer>) {
      size += piece.length;
      if (size > limit) throw new Error("request body too large");
      pieces.push(piece);
    }
  } catch (error) {
    throw isBenignSocketError(error) ? new Error("request aborted") : error;
  }
  return Buffer.concat(pieces);
}
