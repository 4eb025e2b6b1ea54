/*
 * Checks the texts made from tags: full titles in the first table, shortened values in the second.
 */
import { expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatTagChipLabel, formatTagChipTitle } from "./tag-labels.ts";

/**
 * The angle brackets set a translated part apart from a humanized one.
 */
const t = (key: I18nKey) => `<${key}>`;

// The constructor row would find an inherited property if the kinds were looked up in a plain
// object.
test.each([
  ["work_item-id", "", "Work item id"],
  ["costCentre", "A", "CostCentre: A"],
  [" Repo_Name ", "a/b", `<${I18nKey.CONVERSATION_PANEL$PREVIEW_REPO}>: a/b`],
  [
    "automationsetup",
    "draft",
    `<${I18nKey.AUTOMATION_SETUP$TITLE}>: <${I18nKey.AUTOMATIONS$DETAIL$DRAFT}>`,
  ],
  ["automationsetup", "Draft", `<${I18nKey.AUTOMATION_SETUP$TITLE}>: Draft`],
  ["constructor", "x", "Constructor: x"],
])("the tag %j with the value %j is called %j", (key, value, title) => {
  expect(formatTagChipTitle(key, value, t)).toBe(title);
});

// Each of these emoji takes two UTF-16 units, so a limit on the string's length would cut fourteen
// of them.
test.each([
  ["12345678901234", "12345678901234"],
  ["123456789012345", "1234567890123…"],
  ["🙂".repeat(14), "🙂".repeat(14)],
  ["🙂".repeat(15), `${"🙂".repeat(13)}…`],
])("a chip shows the value %s as %s", (value, shown) => {
  expect(formatTagChipLabel("id", value, t)).toBe(`Id: ${shown}`);
});
