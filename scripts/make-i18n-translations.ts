import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { isStartedProgram } from "./node-program.ts";
import { getSupportedLanguageCodes } from "./supported-languages.ts";

/** Translation key to language code to text. */
export type TranslationSource = Record<string, Record<string, string>>;

export function readTranslationSource(root: string): TranslationSource {
  return JSON.parse(readFileSync(join(root, "src/i18n/translation.json"), "utf8"));
}

/** A development server that runs meanwhile loses files that go, and loads the page anew for any that change. */
function writeIfChanged(file: string, text: string): void {
  if (existsSync(file) && readFileSync(file, "utf8") === text) return;
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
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

  const english = locales.get("en");
  if (!english) throw new Error("src/i18n/translation.json holds no English text.");

  const localesDirectory = join(root, "public/locales");
  for (const [language, locale] of locales) {
    const file = join(localesDirectory, language, "velquin.json");
    writeIfChanged(file, JSON.stringify(locale, null, 2));
  }
  for (const name of readdirSync(localesDirectory)) {
    if (!locales.has(name)) rmSync(join(localesDirectory, name), { recursive: true, force: true });
  }

  writeIfChanged(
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
