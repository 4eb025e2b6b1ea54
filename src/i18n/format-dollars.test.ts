/*
 * Runs three amounts through formatDollars in three languages: they differ in the separators and
 * in where the sign stands.
 */
import { createInstance } from "i18next";
import { expect, test } from "vitest";
import { formatDollars } from "./format-dollars.ts";
import { setI18n } from "./index.ts";

test.each([
  ["en", "$0.0125", "$1234.50", "$1,234"],
  ["de", "0,0125 $", "1234,50 $", "1.234 $"],
  ["tr", "$0,0125", "$1234,50", "$1.234"],
])("amounts of money in %s", async (lng, cost, balance, limit) => {
  // It needs no texts, only a language: formatDollars reads that from whichever instance setI18n
  // has made active.
  const instance = createInstance();
  await instance.init({ lng });
  setI18n(instance);
  const texts = [
    formatDollars(0.0125, 4),
    formatDollars(1234.5, 2),
    formatDollars(1234, 0, { useGrouping: true }),
  ];
  // Some languages keep the amount and its sign on one line.
  expect(texts.map((text) => text.replace("\u00A0", " "))).toEqual([cost, balance, limit]);
});
