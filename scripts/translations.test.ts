/*
 * Compares each translation with the English text of its key and collects faults as "key
 * language", so one run names them all.
 */
import { expect, test } from "vitest";
import { resolve } from "node:path";
import { readTranslationSource } from "./make-i18n-translations.ts";

const texts = readTranslationSource(resolve(import.meta.dirname, ".."));

/** What code fills in or draws, in any order: languages differ in theirs. */
const listParts = (text: string): string[] =>
  (text.match(/\{\{.*?\}\}|<\/?[a-z][\w-]*>/gi) ?? []).sort();

test("every language has the placeholders and tags of the English text, and no empty text", () => {
  const faults = Object.entries(texts).flatMap(([key, { en = "", ...others }]) =>
    Object.entries(others).flatMap(([language, text]) => {
      // As the parts are sorted, "{{a}} <b>" equals "<b> {{a}}", but a part used twice must occur
      // twice.
      const isSame = listParts(text).join() === listParts(en).join();
      return isSame && Boolean(text.trim()) === Boolean(en.trim()) ? [] : `${key} ${language}`;
    }),
  );
  expect(faults).toEqual([]);
});
