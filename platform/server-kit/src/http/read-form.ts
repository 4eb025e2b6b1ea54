/*
 * Reads a URL-encoded body of at most 10,000 bytes; more is refused with 413.
 */
import { readText } from "./read-text.ts";
import type { ApiRequest } from "./route.ts";

const MAX_BYTES = 10_000;

export async function readForm({ body }: ApiRequest): Promise<URLSearchParams> {
  return new URLSearchParams(await readText(body, MAX_BYTES));
}
