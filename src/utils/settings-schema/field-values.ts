import type { SettingsField } from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";
import { REDACTED_MCP_SECRET_VALUE } from "#/utils/extensions/mcp-config.ts";
import { getSettingsFieldConstraints, isChoiceField } from "./settings-fields.ts";

/** What a control holds: a switch a boolean, every other one a text. */
export type FormValue = string | boolean;

/** By field key. Screens may add keys of their own; they are carried along and never sent. */
export type FormValues = Record<string, FormValue>;

const toText = (value: unknown): string =>
  typeof value === "string" ? value : JSON.stringify(value);

/** The stored value as its control holds it; the field's default where nothing is stored. */
export function normalizeFieldValue(field: SettingsField, stored: unknown): FormValue {
  const value = stored ?? field.default ?? null;
  if (field.value_type === "boolean" && !isChoiceField(field)) return Boolean(value);
  if (value === null) return "";
  const isJson = field.value_type === "array" || field.value_type === "object";
  return isJson && !isChoiceField(field) ? JSON.stringify(value, null, 2) : toText(value);
}

/**
 * What a key press in the field of a secret makes of it. A stored one shows as a mask, which is no part
 * of a new one: left alone it keeps the secret, and any edit takes the place of the whole.
 */
export function editSecret(shown: string, typed: string): string {
  return shown === REDACTED_MCP_SECRET_VALUE ? typed.replaceAll(/^\*+|\*+$/g, "") : typed;
}

/** The same text for equal values, whatever the order of their members. Only for comparing. */
export function stableJsonStringify(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(stableJsonStringify).join(",")}]`;
  if (!isRecord(value)) return JSON.stringify(value) ?? "null";
  const members = Object.keys(value)
    .toSorted()
    .map((key) => `${JSON.stringify(key)}:${stableJsonStringify(value[key])}`);
  return `{${members.join(",")}}`;
}

function comparableJson(value: unknown, isObject: boolean): string | null {
  let parsed = value;
  if (typeof value === "string") {
    const text = value.trim();
    if (!text) return null;
    try {
      parsed = JSON.parse(text);
    } catch {
      return text;
    }
  }
  if (parsed === null) return null;
  if (isObject && isRecord(parsed) && Object.keys(parsed).length === 0) return null;
  return stableJsonStringify(parsed);
}

/** Two values of a field, stored or typed, are equal exactly when these are identical. */
export function normalizeComparableValue(
  { value_type }: SettingsField,
  value: unknown,
): string | number | boolean | null {
  if (value === undefined || value === null) return null;
  switch (value_type) {
    case "boolean":
      return value === "false" ? false : Boolean(value);
    case "integer":
    case "number": {
      const number = value === "" ? Number.NaN : Number(toText(value));
      return Number.isNaN(number) ? null : number;
    }
    case "array":
    case "object":
      return comparableJson(value, value_type === "object");
    default:
      return toText(value);
  }
}

export function parseBooleanFieldValue(value: FormValue): boolean | null {
  if (typeof value === "boolean") return value;
  const text = value.trim().toLowerCase();
  if (text === "") return null;
  if (text !== "true" && text !== "false") {
    throw new Error(`Expected a boolean value, received: ${value}`);
  }
  return text === "true";
}

function parseNumber({ key, label, value_type }: SettingsField, text: string): number | null {
  if (text === "") return null;
  const number = Number(text);
  // JSON has no infinity: it would be stored as "no value".
  if (!Number.isFinite(number)) throw new Error(`Expected a numeric value, received: ${text}`);
  // One that is too large to be exact is no whole number to the agent server.
  if (value_type === "integer" && !Number.isSafeInteger(number)) {
    throw new Error(`Expected an integer value, received: ${text}`);
  }
  const { min = -Infinity, max = Infinity } = getSettingsFieldConstraints(key) ?? {};
  if (number < min) throw new Error(`${label} must be at least ${min}`);
  if (number > max) throw new Error(`${label} must be at most ${max}`);
  return number;
}

function parseJson({ label, value_type }: SettingsField, text: string): unknown {
  if (text === "") return null;
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new Error(`Invalid JSON for ${label}`);
  }
  if (value_type === "array" && !Array.isArray(value)) {
    throw new Error(`${label} must be a JSON array`);
  }
  if (value_type === "object" && !isRecord(value)) {
    throw new Error(`${label} must be a JSON object`);
  }
  return value;
}

/** The value to save. Throws an error for the user when the text is no such value. */
export function coerceFieldValue(field: SettingsField, value: FormValue): unknown {
  const text = String(value);
  switch (field.value_type) {
    case "boolean":
      return parseBooleanFieldValue(value);
    case "integer":
    case "number":
      return parseNumber(field, text.trim());
    case "array":
    case "object":
      return parseJson(field, text.trim());
    default:
      // An emptied secret is taken away by the empty text, not by null.
      return text === "" && !field.secret ? null : text;
  }
}
