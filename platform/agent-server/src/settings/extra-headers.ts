import { z } from "zod";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";

/** By name. Null stands for one that isn't sent. */
type ExtraHeaders = Record<string, string | null>;

/** What a model's endpoint wants besides. The values are kept as secrets: some carry a key. */
export const extraHeadersSchema: z.ZodType<ExtraHeaders> = z
  .record(z.string(), z.string().nullable())
  .refine(canBeSent, 'Headers look like {"X-Title": "My project"}, in plain letters.');

function canBeSent(headers: ExtraHeaders): boolean {
  try {
    for (const [name, value] of Object.entries(headers)) new Headers([[name, value ?? ""]]);
    return true;
  } catch {
    return false;
  }
}

export function openHeaders(
  headers: ExtraHeaders | null | undefined,
  secrets: SecretBox,
): Record<string, string> {
  const opened: Record<string, string> = {};
  for (const [name, value] of Object.entries(headers ?? {})) {
    const text = secrets.open(value ?? "");
    if (text) opened[name] = text;
  }
  return opened;
}
