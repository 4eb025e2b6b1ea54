/*
 * Holds the options and the small text helpers that the transcript writers share.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";

export type TranscriptOptions = {
  includeToolDetails: boolean;
  includeTimestamps: boolean;
  title: string;
  /**
   * May be empty, in which case the writers leave out the model line.
   */
  model: string;
};

/** On one line. */
export const collapse = (text: string): string => text.replace(/\s+/g, " ").trim();

/** A translated text without the marks of its commands and paths. */
export const translatePlainly = (key: string, values?: Record<string, unknown>): string =>
  collapse(i18n.t(key, values).replace(/<\/?(?:cmd|path)>/g, ""));

export const getTranscriptTitle = ({ title }: TranscriptOptions): string =>
  collapse(title) || i18n.t(I18nKey.TRANSCRIPT_EXPORT$DEFAULT_TITLE);

/**
 * An unreadable timestamp is returned as it came, because toISOString throws on an invalid date.
 */
export function formatTime(timestamp: string): string {
  const time = parseServerTimestamp(timestamp);
  return Number.isNaN(time.getTime()) ? timestamp : time.toISOString();
}

/**
 * The ampersand must go first: done later, it would turn a finished "&lt;" into "&amp;lt;".
 */
export const escapeHtml = (text: string): string =>
  text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replaceAll('"', "&quot;")
    .replaceAll("'", "&#039;");
