import { isRecord } from "#/utils/data/is-record.ts";

type Redact = (text: string) => string;

function redactTexts(value: unknown, redact: Redact): unknown {
  if (typeof value === "string") return redact(value);
  if (Array.isArray(value)) return value.map((item) => redactTexts(item, redact));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, redactTexts(item, redact)]),
  );
}

/** Cleans what a screen may show of an error. It stays the same error: callers go by its class. */
export function redactError(error: unknown, redact: Redact): unknown {
  if (!(error instanceof Error)) return redactTexts(error, redact);
  const response = "response" in error && { response: redactTexts(error.response, redact) };
  return Object.assign(error, { message: redact(error.message) }, response);
}
