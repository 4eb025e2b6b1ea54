const CHUNK_LENGTH = 10_000;

/** Cuts a text at line ends, and inside a line only where it is longer than a chunk. */
function cutIntoChunks(text: string): string[] {
  const chunks: string[] = [];
  for (let start = 0; start < text.length;) {
    const chunk = text.slice(start, start + CHUNK_LENGTH);
    const isLast = start + CHUNK_LENGTH >= text.length;
    const length = (!isLast && chunk.lastIndexOf("\n") + 1) || chunk.length;
    chunks.push(chunk.slice(0, length));
    start += length;
  }
  return chunks;
}

/** A text of any length as it is written. The browser lays out only the chunks in view. */
export function PlainText({ text }: { text: string }) {
  return cutIntoChunks(text).map((chunk, index) => (
    <div
      key={index}
      className="wrap-anywhere whitespace-pre-wrap [contain-intrinsic-height:auto_50rem] [content-visibility:auto]"
    >
      {chunk}
    </div>
  ));
}
