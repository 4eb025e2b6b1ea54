import type { FileHandle } from "node:fs/promises";
import type { IncomingHttpHeaders } from "node:http";
import { ApiError, type ApiAnswer } from "./route.ts";
import { mediaTypeOf } from "./media-type.ts";

/** The bytes of a file, or the part of them that the request's `Range` asks for. Closes the file. */
export async function answerWithFile(
  path: string,
  file: FileHandle,
  { range }: IncomingHttpHeaders,
): Promise<ApiAnswer> {
  let isSent = false;
  try {
    const found = await file.stat();
    if (found.isDirectory()) throw new ApiError(400, `${path} is a folder.`);
    // Reading a pipe or a device could wait for ever.
    if (!found.isFile()) throw new ApiError(400, `${path} is not an ordinary file.`);

    const headers: Record<string, string> = {
      "Content-Type": await mediaTypeOf(path, file),
      "Cache-Control": "no-cache",
      "Last-Modified": found.mtime.toUTCString(),
      "Accept-Ranges": "bytes",
    };
    const part = wantedPart(range, found.size);
    if (part === "outside") {
      return { status: 416, headers: { "Content-Range": `bytes */${found.size}` }, body: "" };
    }
    const { start, end } = part ?? { start: 0, end: found.size - 1 };
    headers["Content-Length"] = String(end - start + 1);
    if (part) headers["Content-Range"] = `bytes ${start}-${end}/${found.size}`;
    isSent = found.size > 0;
    const body = isSent ? file.createReadStream({ start, end }) : "";
    return { status: part ? 206 : 200, headers, body };
  } finally {
    if (!isSent) await file.close();
  }
}

/** Null stands for the whole file: also for several ranges, which may be answered so. */
function wantedPart(range = "", size: number): { start: number; end: number } | "outside" | null {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? [];
  if (!first && !last) return null;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  return start <= end ? { start, end } : "outside";
}
