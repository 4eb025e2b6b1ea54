/*
 * Reads a request body as URL-encoded form fields, handing readText a limit of MAX_BYTES.
 */
import { readText } from "../../server-kit/src/http/read-text.ts";
import type { ApiRequest } from "../../server-kit/src/http/route.ts";

const MAX_BYTES = 10_000;

export async function readForm({ body }: ApiRequest): Promise<URLSearchParams> {
  return new URLSearchParams(await readText(body, MAX_BYTES));
}
