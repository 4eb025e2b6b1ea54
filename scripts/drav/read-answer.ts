/** Far more than the longest list. */
const MAX_BYTES = 16 * 1024 * 1024;

/** The text of an answer. One that never ends would fill the memory long before the time is over. */
export async function readAnswer({ body }: Response): Promise<string> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  for await (const piece of (body ?? []) as AsyncIterable<Uint8Array>) {
    size += piece.length;
    if (size > MAX_BYTES) throw new Error("the answer is too long");
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString();
}
