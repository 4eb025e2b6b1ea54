import type { Marketplace } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { toAgentSectionSearch } from "#/utils/extensions/agent-section-address.ts";
import { resolveExtensionsPath } from "../extensions-nav-items.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";

/** What the page offers to do with an entry. */
export type EntryAction = {
  label: I18nKey;
  isBusy: boolean;
  /** Why it can't be done now. */
  blockedReason?: I18nKey | undefined;
  /** `onDone` is called when nothing is left to see of the entry. */
  run: (onDone: () => void) => void;
};

export function getActionLabel({ kind, installed, install_state }: CatalogueEntry): I18nKey {
  if (kind === "automation") return I18nKey.MARKETPLACES$ACTION_SET_UP;
  if (installed !== false) return I18nKey.MARKETPLACES$ACTION_MANAGE;
  return install_state === "other_source"
    ? I18nKey.MARKETPLACES$ACTION_REPLACE
    : I18nKey.MARKETPLACES$ACTION_INSTALL;
}

/** Where things of a kind are managed. */
export const KIND_PAGES = {
  mcp: "/mcp",
  skill: "/skills",
  plugin: "/plugins",
  app: "/apps",
} as const;

/** Where the entry is managed, or set up. */
export function getEntryPath(
  { kind, name, title }: Pick<CatalogueEntry, "kind" | "name" | "title">,
  hasUnifiedProfiles: boolean,
): string {
  const search = (q: string) => new URLSearchParams({ q }).toString();
  if (kind === "automation") return `/automations/templates?${search(title)}`;
  const path = resolveExtensionsPath(KIND_PAGES[kind], { hasUnifiedProfiles });
  if (path === "/agents") return path + toAgentSectionSearch(kind === "mcp" ? "mcp" : "skills");
  return path === "/skills" ? `${path}?${search(name)}` : path;
}

/** Why an entry of a marketplace can't be installed. The agent server holds to the same. */
export function getBlockedReason(
  { kind, installed, runs_code }: Pick<CatalogueEntry, "kind" | "installed" | "runs_code">,
  marketplace: Pick<Marketplace, "trusted" | "token_secret" | "is_default"> | undefined,
): I18nKey | undefined {
  if (kind === "automation") {
    return marketplace?.is_default ? undefined : I18nKey.MARKETPLACES$TEMPLATE_FROM_ADDED_REPO;
  }
  if (installed !== false) return undefined;
  if (kind !== "mcp" && marketplace?.token_secret) {
    return I18nKey.MARKETPLACES$TOKEN_INSTALL_UNSUPPORTED;
  }
  return runs_code && !marketplace?.trusted ? I18nKey.MARKETPLACES$TRUST_REQUIRED : undefined;
}
