import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { isStartedProgram } from "./node-program.ts";
import { getSupportedLanguageCodes } from "./supported-languages.ts";

/** Translation key to language code to text. */
export type TranslationSource = Record<string, Record<string, string>>;

export function readTranslationSource(root: string): TranslationSource {
  return JSON.parse(readFileSync(join(root, "src/i18n/translation.json"), "utf8"));
}

/**
 * Writes what the page loads from the one file in which all its texts are kept. The page asks for the
 * file of each language that it offers, also of one that has no texts yet.
 */
export function makeTranslations(root: string, offeredLanguages: readonly string[] = []): void {
  const locales = new Map<string, Record<string, string>>(
    offeredLanguages.map((language) => [language, {}]),
  );
  for (const [key, texts] of Object.entries(readTranslationSource(root))) {
    for (const [language, text] of Object.entries(texts)) {
      const locale = locales.get(language) ?? {};
      locale[key] = text;
      locales.set(language, locale);
    }
  }

  const localesDirectory = join(root, "public/locales");
  rmSync(localesDirectory, { recursive: true, force: true });
  for (const [language, locale] of locales) {
    mkdirSync(join(localesDirectory, language), { recursive: true });
    writeFileSync(
      join(localesDirectory, language, "velquin.json"),
      JSON.stringify(locale, null, 2),
    );
  }

  const english = locales.get("en");
  if (!english) throw new Error("src/i18n/translation.json holds no English text.");
  writeFileSync(
    join(root, "src/i18n/declaration.ts"),
    [
      "// Generated from translation.json by make-i18n. Do not edit by hand.",
      "export const I18nKey = {",
      ...Object.keys(english).map((key) => `  ${key}: "${key}",`),
      "} as const;",
      "export type I18nKey = (typeof I18nKey)[keyof typeof I18nKey];",
      "",
    ].join("\n"),
  );
}

if (isStartedProgram(import.meta.filename)) {
  makeTranslations(resolve(import.meta.dirname, ".."), getSupportedLanguageCodes());
}
