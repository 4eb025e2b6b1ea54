/*
 * Feeds single made-up keys through checkTranslations and describeFaults together, so the cases
 * pin down both which faults are found and how they read. The last test uses the real list of
 * languages.
 */
import { expect, test } from "vitest";
import {
  checkTranslations,
  describeFaults,
  getSupportedLanguageCodes,
} from "./check-translation-completeness.ts";

const codes = ["en", "ja", "de"];

test.each([
  ["complete", { en: "Yes", ja: "はい", de: "Ja" }, []],
  ["complete with one text as in English", { en: "Name", ja: "名前", de: "Name" }, []],
  ["an empty text", { en: "Yes", ja: "", de: "Ja" }, []],
  ["one language missing", { en: "Yes", de: "Yes" }, ['"KEY" is missing translations for: ja']],
  [
    "an unsupported language",
    { en: "Yes", ja: "はい", de: "Ja", "pt-BR": "Sim" },
    ['"KEY" has translations for unsupported languages: pt-BR'],
  ],
  [
    "English everywhere",
    { en: "Yes", ja: "Yes", de: "Yes" },
    ['"KEY" has the same value ("Yes") for all languages'],
  ],
])("%s", (_case, texts, expected) => {
  const sections = describeFaults(checkTranslations({ KEY: texts }, codes));
  // Takes the first key line of each section. The list is as long as the number of sections, so an
  // empty one proves that no kind of fault was found, and "one language missing" proves that its
  // equal texts aren't reported as untranslated as well.
  expect(sections.map((section) => /^- Key (.*)$/m.exec(section)?.[1])).toEqual(expected);
});

test("a brand name may stand in English everywhere", () => {
  const texts = { en: "Velquin", ja: "Velquin", de: "Velquin" };
  expect(describeFaults(checkTranslations({ BRANDING$VELQUIN: texts }, codes))).toEqual([]);
});

test("finds every language of the picker", () => {
  expect(getSupportedLanguageCodes().join(" ")).toBe(
    "en ja zh-CN zh-TW ko-KR no ar de fr it pt es ca tr uk id",
  );
});
