import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex } from "@noble/hashes/utils.js";

/** The browser's own way is missing where the page comes by plain http. */
export const digestText = (text: string): string => bytesToHex(sha256(text));
