/*
 * Picks the text shown for a settings field or one of its choices. The exported resolvers build a
 * translation key from the field's key and an attribute, then leave the choice between translation
 * and server text to one shared helper.
 */
import type { SettingsFieldValue } from "@velquin/agent-server-client";
import type { TFunction } from "i18next";

/** Where the page's own text for a server's field stands, if it has one. */
export function toSchemaTranslationKey(key: string, attribute: string): string {
  // "llm.model" with "LABEL" gives "SCHEMA$LLM$MODEL$LABEL". Only the field key is upper-cased
  // here, so callers pass the attribute in its final case.
  return `SCHEMA$${key.replaceAll(".", "$").toUpperCase()}$${attribute}`;
}

export const looksLikeTranslationKey = (text: string | null | undefined): boolean =>
  text?.includes("$") ?? false;

function translate(t: TFunction, key: string, schemaText: string | null | undefined) {
  if (schemaText && looksLikeTranslationKey(schemaText)) return t(schemaText);
  // The empty default makes a missing entry falsy; otherwise i18next would return the key itself
  // and the fallback would not run.
  const translation = t(key, { defaultValue: "" });
  if (!translation && schemaText) {
    console.warn(`[i18n] Missing translation for key "${key}", falling back to: "${schemaText}"`);
  }
  return translation || schemaText;
}

export function resolveSchemaFieldText(
  t: TFunction,
  key: string,
  attribute: string,
  schemaText: string | null | undefined,
): string | null {
  return translate(t, toSchemaTranslationKey(key, attribute), schemaText) ?? null;
}

export const resolveSchemaFieldLabel = (t: TFunction, key: string, label: string): string =>
  resolveSchemaFieldText(t, key, "LABEL", label) ?? "";

export const resolveSchemaFieldDescription = (
  t: TFunction,
  key: string,
  description: string | null,
): string | null => resolveSchemaFieldText(t, key, "DESCRIPTION", description);

export function resolveSchemaChoiceLabel(
  t: TFunction,
  key: string,
  value: SettingsFieldValue,
  label: string,
): string {
  // The value "api_key" of "llm.auth_type" leads to "SCHEMA$LLM$AUTH_TYPE$CHOICE$API_KEY"; values
  // that differ only in case share one text.
  const attribute = `CHOICE$${String(value).toUpperCase()}`;
  return translate(t, toSchemaTranslationKey(key, attribute), label) ?? "";
}
