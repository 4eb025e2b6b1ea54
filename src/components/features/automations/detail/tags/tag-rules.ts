/*
 * Brings typed text into the form of a tag and tells why it can't be one. The check expects
 * normalized text, as a capital letter or a space fails the pattern. Each error leads to a text
 * and the limit that is filled into it.
 */
import { I18nKey } from "#/i18n/declaration.ts";

export type TagError = "invalid" | "too-long" | "too-many";

const MAX_TAG_LENGTH = 50;
const MAX_TAGS = 10;
/**
 * Hyphens may stand only singly and between other characters: "nightly-run" fits, "-a" and "a--b"
 * don't, and neither does an empty text.
 */
const TAG_PATTERN = /^[a-z0-9]+(-[a-z0-9]+)*$/;

export const TAG_ERROR_TEXTS: Record<TagError, { key: I18nKey; max: number }> = {
  invalid: { key: I18nKey.AUTOMATIONS$TAG_ERROR_INVALID, max: MAX_TAG_LENGTH },
  "too-long": { key: I18nKey.AUTOMATIONS$TAG_ERROR_TOO_LONG, max: MAX_TAG_LENGTH },
  "too-many": { key: I18nKey.AUTOMATIONS$TAG_ERROR_TOO_MANY, max: MAX_TAGS },
};

export const normalizeTagInput = (text: string): string =>
  text.trim().toLowerCase().replace(/\s+/g, "-");

/** Null for one that may be added, or is there already. */
export function validateTag(tags: readonly string[], tag: string): TagError | null {
  if (tag.length > MAX_TAG_LENGTH) return "too-long";
  if (!TAG_PATTERN.test(tag)) return "invalid";
  // With ten tags an eleventh is refused, but one of the ten still passes.
  return tags.length >= MAX_TAGS && !tags.includes(tag) ? "too-many" : null;
}
