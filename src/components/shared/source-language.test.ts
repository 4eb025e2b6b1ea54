/*
 * Checks the order in which file name, extension and MIME type count, and that "constructor",
 * which plain objects inherit, finds no language.
 */
import { expect, test } from "vitest";
import { detectSourceLanguage } from "./source-language.ts";

test.each([
  ["src/Dockerfile", undefined, "docker"],
  [String.raw`C:\repo\.gitignore`, undefined, "bash"],
  [".bashrc.bak", undefined, undefined],
  [".py", undefined, undefined],
  ["a.b.PY", "text/plain", "python"],
  ["notes.TXT", "text/plain", undefined],
  ["build", "text/yaml", "yaml"],
  ["a.constructor", "constructor", undefined],
])("the language of %s (%s) is %s", (path, mimeType, language) => {
  expect(detectSourceLanguage(path, mimeType)).toBe(language);
});
