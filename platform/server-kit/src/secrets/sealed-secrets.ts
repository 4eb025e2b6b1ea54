import type { ApiRequest } from "../http/route.ts";
import { isRecord } from "../json/is-record.ts";
import { mapTexts } from "../json/map-texts.ts";
import { isSealed, type SecretBox } from "./secret-box.ts";

/** What shows for a secret that is kept. Coming back, it stands for the kept one. */
export const mask = "**********";

type SealOptions = {
  /** Such as "auth.value". "*" stands for any name, and at the end for all that lies below. */
  fields: string[];
  stored: unknown;
  secrets: SecretBox;
  /** Called for a masked secret of which nothing is stored. It is left out. */
  onMissing?: (path: string[]) => void;
};

/** Encrypts the secrets among what came in; a masked one takes its value from what is stored. */
export function sealSecrets<Received extends Record<string, unknown>>(
  received: Received,
  { fields, stored, secrets, onMissing }: SealOptions,
): Received {
  function sealAll(record: Record<string, unknown>, old: unknown, path: string[]) {
    const sealed = Object.entries(record).map(([key, value]) => {
      const oldValue = isRecord(old) ? old[key] : undefined;
      return [key, seal(value, oldValue, [...path, key])] as const;
    });
    return Object.fromEntries(sealed.filter(([, value]) => value !== undefined));
  }
  function seal(value: unknown, old: unknown, path: string[]): unknown {
    if (isRecord(value)) return sealAll(value, old, path);
    if (typeof value !== "string" || !value.trim()) return value;
    if (!fields.some((field) => covers(field, path))) return value;
    if (value !== mask) return secrets.seal(value);
    if (old === undefined) onMissing?.(path);
    return old;
  }
  return sealAll(received, stored, []) as Received;
}

function covers(field: string, path: string[]): boolean {
  const parts = field.split(".");
  if (path.length < parts.length) return false;
  if (path.length > parts.length && parts.at(-1) !== "*") return false;
  return parts.every((part, index) => part === "*" || part === path[index]);
}

/** A copy of a record in which every ciphertext is replaced. */
export function replaceSecrets<Value>(
  value: Value,
  replace: (ciphertext: string) => string | null,
): Value {
  return mapTexts(value, (text) => (isSealed(text) ? replace(text) : text));
}

/** Shows the ciphertext to who asked for it, and the others only that there is a secret. */
export function concealSecrets<Value>(
  value: Value,
  request: ApiRequest | null,
  secrets: SecretBox,
  hidden: string | null = mask,
): Value {
  const shown = request?.headers["x-expose-secrets"] === "encrypted";
  return replaceSecrets(value, (ciphertext) => {
    if (secrets.open(ciphertext) === null) return null;
    return shown ? ciphertext : hidden;
  });
}
