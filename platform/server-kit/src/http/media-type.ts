/*
 * Finds the media type for a file: a table answers for known extensions, and for others the first
 * bytes tell text from binary.
 */
import type { FileHandle } from "node:fs/promises";
import { extname } from "node:path";

const MEDIA_TYPES: Record<string, string> = {
  html: "text/html; charset=utf-8",
  htm: "text/html; charset=utf-8",
  css: "text/css; charset=utf-8",
  js: "text/javascript; charset=utf-8",
  mjs: "text/javascript; charset=utf-8",
  cjs: "text/javascript; charset=utf-8",
  json: "application/json",
  md: "text/markdown; charset=utf-8",
  markdown: "text/markdown; charset=utf-8",
  svg: "image/svg+xml",
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  bmp: "image/bmp",
  ico: "image/x-icon",
  avif: "image/avif",
  pdf: "application/pdf",
  mp3: "audio/mpeg",
  wav: "audio/wav",
  mp4: "video/mp4",
  webm: "video/webm",
  woff: "font/woff",
  woff2: "font/woff2",
  wasm: "application/wasm",
};

/** Where the page looks for a NUL byte to tell binary files from text. */
const LOOKED_AT_BYTES = 8000;

/**
 * One NUL byte is enough, but only among the first 8000. Text in UTF-16 therefore usually counts
 * as binary, an empty file as text.
 */
export function isBinary(content: Uint8Array): boolean {
  return content.subarray(0, LOOKED_AT_BYTES).includes(0);
}

/** By its name, and else by its first bytes. */
export async function mediaTypeOf(path: string, file: FileHandle): Promise<string> {
  // "A.HTML" is looked up as "html"; a name without an extension gives "", which the table doesn't
  // have.
  const known = MEDIA_TYPES[extname(path).slice(1).toLowerCase()];
  if (known) return known;
  const { buffer, bytesRead } = await file.read(Buffer.alloc(LOOKED_AT_BYTES), { position: 0 });
  // The buffer starts out full of zeros. Without the cut at `bytesRead`, a text of 100 bytes would
  // look binary for the 7900 after it.
  const text = !isBinary(buffer.subarray(0, bytesRead));
  return text ? "text/plain; charset=utf-8" : "application/octet-stream";
}
