/*
 * Covers the three pure functions behind an entry's button: whether it is blocked, where it leads
 * and what it is called. Each has a table of cases, and the entries hold only the fields which
 * these functions read.
 */
import { expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";
import { getActionLabel, getBlockedReason, getEntryPath } from "./entry-actions.ts";

/**
 * Taken from the parameter so that it includes undefined, the case of a marketplace that is no
 * longer there.
 */
type Marketplace = Parameters<typeof getBlockedReason>[1];

const own: Marketplace = { trusted: false, token_secret: null, is_default: false };
const trusted = { ...own, trusted: true };
/**
 * Trusted as well, so that the token is the only thing left that can block an entry.
 */
const withToken = { ...trusted, token_secret: "GIT_TOKEN" };

/**
 * The space and the "&" are there to show the encoding in addresses: "a b" becomes "a+b" and "A &
 * B" becomes "A+%26+B".
 */
const entry = (fields: Partial<CatalogueEntry>) =>
  ({ kind: "skill", name: "a b", title: "A & B", installed: false, ...fields }) as CatalogueEntry;
const plugin = entry({ kind: "plugin", runs_code: true });

// An installed plugin isn't blocked even without trust, as there is nothing left to install. The
// template is blocked although its marketplace is trusted, because only being the default one
// counts for automations.
test.each<[string, Partial<CatalogueEntry>, Marketplace, I18nKey | undefined]>([
  ["a skill", entry({}), own, undefined],
  ["a plugin", plugin, own, I18nKey.MARKETPLACES$TRUST_REQUIRED],
  ["a plugin of one that has just gone", plugin, undefined, I18nKey.MARKETPLACES$TRUST_REQUIRED],
  ["an installed plugin", { ...plugin, installed: true }, own, undefined],
  ["a trusted plugin", plugin, trusted, undefined],
  ["a private skill", entry({}), withToken, I18nKey.MARKETPLACES$TOKEN_INSTALL_UNSUPPORTED],
  ["a private server", entry({ kind: "mcp", runs_code: true }), withToken, undefined],
  [
    "a template",
    entry({ kind: "automation" }),
    trusted,
    I18nKey.MARKETPLACES$TEMPLATE_FROM_ADDED_REPO,
  ],
])("%s can be installed, or the reason is told", (_name, fields, marketplace, reason) => {
  expect(getBlockedReason(entry(fields), marketplace)).toBe(reason);
});

// With unified profiles only servers and skills move to the agents page. Skills are searched by
// name, templates by title.
test.each<[CatalogueEntry["kind"], string, string]>([
  ["mcp", "/mcp", "/agents?section=mcp"],
  ["skill", "/skills?q=a+b", "/agents?section=skills"],
  ["plugin", "/plugins", "/plugins"],
  ["app", "/apps", "/apps"],
  ["automation", "/automations/templates?q=A+%26+B", "/automations/templates?q=A+%26+B"],
])("leads from a %s to %s, or to %s", (kind, path, unifiedPath) => {
  expect(getEntryPath(entry({ kind }), false)).toBe(path);
  expect(getEntryPath(entry({ kind }), true)).toBe(unifiedPath);
});

// The automation has installed set to false like the first row, which shows that its kind is
// looked at first.
test.each<[Partial<CatalogueEntry>, I18nKey]>([
  [{}, I18nKey.MARKETPLACES$ACTION_INSTALL],
  [{ install_state: "other_source" }, I18nKey.MARKETPLACES$ACTION_REPLACE],
  [{ installed: true }, I18nKey.MARKETPLACES$ACTION_MANAGE],
  [{ installed: null }, I18nKey.MARKETPLACES$ACTION_MANAGE],
  [{ kind: "automation" }, I18nKey.MARKETPLACES$ACTION_SET_UP],
])("names what is done with %j", (fields, label) => {
  expect(getActionLabel(entry(fields))).toBe(label);
});
