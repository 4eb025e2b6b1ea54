import type { Readable } from "node:stream";

/** How long the beginning of a line waits for its rest: a progress display never ends its line. */
const INCOMPLETE_LINE_MS = 100;
const LONGEST_LINE = 256 * 1024;

/** Hands over the output of a service line by line, also where a line arrives in several blocks. */
export function readLines(stream: Readable, onLine: (line: string) => void): void {
  let rest = "";
  let timer: NodeJS.Timeout | undefined;
  const flush = () => {
    const line = rest;
    rest = "";
    if (line) onLine(line.trim());
  };
  stream.setEncoding("utf8");
  stream.on("data", (block: string) => {
    clearTimeout(timer);
    const lines = (rest + block).split("\n");
    rest = lines.pop() ?? "";
    for (const line of lines) {
      if (line) onLine(line.trim());
    }
    if (rest.length > LONGEST_LINE) flush();
    timer = setTimeout(flush, INCOMPLETE_LINE_MS);
  });
  stream.once("close", () => {
    clearTimeout(timer);
    flush();
  });
}
