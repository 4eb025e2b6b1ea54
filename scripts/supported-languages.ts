import { readFileSync } from "node:fs";
import { join } from "node:path";

/** Reads the list as text, since its module starts the page's translation when it is imported. */
export function getSupportedLanguageCodes(root = join(import.meta.dirname, "..")): string[] {
  const module = readFileSync(join(root, "src/i18n/index.ts"), "utf8");
  return Array.from(
    module.matchAll(/\{ label: "[^"]*", value: "([^"]*)" \}/g),
    ([, code = ""]) => code,
  );
}
