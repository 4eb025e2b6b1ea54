import { StringDecoder } from "node:string_decoder";

/** Keeps the beginning and the end of an output of any length; what lies between is only counted. */
export function boundedOutput(maxBytes: number) {
  const half = Math.floor(maxBytes / 2);
  const head: Buffer[] = [];
  let headBytes = 0;
  const tail: Buffer[] = [];
  let tailBytes = 0;
  let droppedBytes = 0;

  return {
    add(chunk: Buffer): void {
      const forHead = chunk.subarray(0, half - headBytes);
      if (forHead.length > 0) {
        head.push(forHead);
        headBytes += forHead.length;
      }
      const rest = chunk.subarray(forHead.length);
      if (rest.length === 0) return;
      tail.push(rest);
      tailBytes += rest.length;
      while (tail[0] && tailBytes > half) {
        const first = tail[0];
        const excess = Math.min(tailBytes - half, first.length);
        if (excess === first.length) tail.shift();
        else tail[0] = first.subarray(excess);
        tailBytes -= excess;
        droppedBytes += excess;
      }
    },
    text: (): string => {
      if (droppedBytes === 0) return Buffer.concat([...head, ...tail]).toString();
      const end = Buffer.concat(tail);
      const firstCharacter = end.findIndex((byte) => (byte & 0xc0) !== 0x80);
      return [
        // The decoder keeps a character back that the cut has split.
        new StringDecoder("utf8").write(Buffer.concat(head)),
        `[… ${droppedBytes} bytes left out …]`,
        end.subarray(Math.max(0, firstCharacter)).toString(),
      ].join("\n");
    },
  };
}

/** The same for a text that is all there. */
export function boundedText(text: string, maxBytes: number): string {
  const output = boundedOutput(maxBytes);
  output.add(Buffer.from(text));
  return output.text();
}
