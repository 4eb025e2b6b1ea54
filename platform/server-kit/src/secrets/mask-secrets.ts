import { isRecord } from "../json/is-record.ts";
import { mask } from "./sealed-secrets.ts";

const SECRET = /(api[-_]?key|token|password|secret|authorization|cookie)$|^value$/i;
/** Whatever stands in these may be one. */
const CONTAINERS = /^(env|headers)$/;

/** A copy of what was sent in which no text is left that could be a key or a secret. */
export function maskSecrets(value: unknown, isSecret = false): unknown {
  if (typeof value === "string") return isSecret ? mask : value;
  if (Array.isArray(value)) return value.map((item) => maskSecrets(item, isSecret));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, inner]) => [
      name,
      maskSecrets(inner, isSecret || SECRET.test(name) || CONTAINERS.test(name)),
    ]),
  );
}
