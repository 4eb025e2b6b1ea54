import { i18n } from "./index.ts";

/** "a, b" in English; other languages have other signs, and some end with an "and". */
export const formatList = (items: readonly string[]): string =>
  new Intl.ListFormat(i18n.language, { style: "narrow" }).format(items);

/** "a, b, and c" in English, for within a sentence. */
export const formatEnumeration = (items: readonly string[]): string =>
  new Intl.ListFormat(i18n.language, { type: "conjunction" }).format(items);
