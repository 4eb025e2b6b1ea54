import { getOwn } from "#/utils/data/get-own.ts";

/** How a file can be shown. */
export type FileKind = "text" | "image" | "pdf" | "binary";

const IMAGE_TYPES: Readonly<Record<string, string>> = {
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  bmp: "image/bmp",
  ico: "image/x-icon",
  svg: "image/svg+xml",
  avif: "image/avif",
};

const DOCUMENT_TYPES: Readonly<Record<string, string>> = {
  html: "text/html",
  htm: "text/html",
  css: "text/css",
  js: "text/javascript",
  mjs: "text/javascript",
  cjs: "text/javascript",
  json: "application/json",
  md: "text/markdown",
  markdown: "text/markdown",
  pdf: "application/pdf",
};

/** In lower case; empty for a name without a dot. */
export function getFileExtension(path: string): string {
  return path.includes(".") ? path.slice(path.lastIndexOf(".") + 1).toLowerCase() : "";
}

export function getFileKind(path: string): Exclude<FileKind, "binary"> {
  const extension = getFileExtension(path);
  if (getOwn(IMAGE_TYPES, extension)) return "image";
  return extension === "pdf" ? "pdf" : "text";
}

export function getFileMimeType(path: string): string {
  const extension = getFileExtension(path);
  return getOwn({ ...IMAGE_TYPES, ...DOCUMENT_TYPES }, extension) ?? "text/plain";
}

/** A larger file would hold up the page, and nobody reads it there. */
export const MAX_TEXT_BYTES = 20_000_000;

/** Text files hold no NUL, and binary ones have it early. */
const LOOKED_AT_BYTES = 8000;

export function containsNulByte(bytes: Uint8Array): boolean {
  return bytes.subarray(0, LOOKED_AT_BYTES).includes(0);
}

/** Whether someone has read the bytes as text and written them back, which loses most of them. */
export function isReadAsText(bytes: Uint8Array): boolean {
  return new TextDecoder("latin1")
    .decode(bytes.subarray(0, LOOKED_AT_BYTES))
    .includes("\xEF\xBF\xBD");
}
