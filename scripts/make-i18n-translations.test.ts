/*
 * Checks makeTranslations against a real directory tree, made anew for each test and deleted
 * afterwards. A test hands its source object to make, which writes it below root as the
 * translation file and runs the generator there; read then fetches what came out.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { makeTranslations } from "./make-i18n-translations.ts";

let root = "";

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), "translations-"));
  mkdirSync(join(root, "src/i18n"), { recursive: true });
  // No source here has a text in tlh, so the generator has to remove this directory; the listing
  // of the locales shows that it did.
  mkdirSync(join(root, "public/locales/tlh"), { recursive: true });
});

afterEach(() => rmSync(root, { recursive: true, force: true }));

function make(source: object) {
  writeFileSync(join(root, "src/i18n/translation.json"), JSON.stringify(source));
  makeTranslations(root);
}

const read = (path: string) => readFileSync(join(root, path), "utf8");

test("splits the source by language and names the English keys", () => {
  make({
    B$LATER: { en: 'Say "{{word}}"', ja: "「{{word}}」" },
    A$ONLY_GERMAN: { de: "Nur hier" },
    A$EMPTY: { en: "" },
  });

  expect(readdirSync(join(root, "public/locales")).sort()).toEqual(["de", "en", "ja"]);
  expect(read("public/locales/en/velquin.json")).toBe(
    '{\n  "B$LATER": "Say \\"{{word}}\\"",\n  "A$EMPTY": ""\n}',
  );
  expect(read("public/locales/ja/velquin.json")).toBe('{\n  "B$LATER": "「{{word}}」"\n}');
  // Without the remark in the first line. A$ONLY_GERMAN gets no member, as it has no English text;
  // A$EMPTY has one, though empty.
  expect(read("src/i18n/declaration.ts").split("\n").slice(1)).toEqual([
    "export const I18nKey = {",
    '  B$LATER: "B$LATER",',
    '  A$EMPTY: "A$EMPTY",',
    "} as const;",
    "export type I18nKey = (typeof I18nKey)[keyof typeof I18nKey];",
    "",
  ]);
});

test("refuses a source without English", () => {
  expect(() => make({ A$ONLY_GERMAN: { de: "Nur hier" } })).toThrow("no English text");
});
