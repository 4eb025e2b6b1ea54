import { isUtf8 } from "node:buffer";

/** What isn't in UTF-8 is nearly always in this one. Read as UTF-8, all of its accents would look the same. */
export const decodeText = (content: Buffer): string =>
  isUtf8(content) ? content.toString() : new TextDecoder("windows-1252").decode(content);
