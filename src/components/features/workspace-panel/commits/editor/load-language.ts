import { LanguageDescription } from "@codemirror/language";
import { languages } from "@codemirror/language-data";
import type { Extension } from "@codemirror/state";

/** The language that the name of a file tells. Each loads by itself; without it there are no colours. */
export async function loadLanguage(file: string): Promise<Extension> {
  const name = file.slice(file.lastIndexOf("/") + 1);
  const language = LanguageDescription.matchFilename(languages, name);
  return language?.load().catch(() => []) ?? [];
}
