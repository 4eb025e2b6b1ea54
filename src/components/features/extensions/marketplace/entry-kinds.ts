/*
 * Maps each entry kind to two label keys: the singular heads the line that tells an entry's
 * origin, the plural names a tab.
 */
import type { MarketplaceEntryKind } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";

/**
 * Both forms are translation keys, so the component that shows one still has to pass it through
 * `t`.
 */
type KindLabels = { one: I18nKey; many: I18nKey };

/** In the order in which they are shown. */
export const ENTRY_KINDS: ReadonlyMap<MarketplaceEntryKind, KindLabels> = new Map([
  ["mcp", { one: I18nKey.MARKETPLACES$KIND_MCP_ONE, many: I18nKey.MARKETPLACES$KIND_MCP }],
  ["skill", { one: I18nKey.MARKETPLACES$KIND_SKILL_ONE, many: I18nKey.MARKETPLACES$KIND_SKILL }],
  ["plugin", { one: I18nKey.MARKETPLACES$KIND_PLUGIN_ONE, many: I18nKey.MARKETPLACES$KIND_PLUGIN }],
  ["app", { one: I18nKey.MARKETPLACES$KIND_APP_ONE, many: I18nKey.MARKETPLACES$KIND_APP }],
  [
    "automation",
    { one: I18nKey.MARKETPLACES$KIND_AUTOMATION_ONE, many: I18nKey.MARKETPLACES$KIND_AUTOMATION },
  ],
]);
