/*
 * Holds the pages of "Customize" and the rules for which of them a backend offers.
 * `listExtensionsNavItems` filters one fixed table by two questions: does the path still lead to
 * itself, and does the backend have it. These are plain functions of their arguments, so they work
 * without React.
 */
import { Blocks, Store } from "lucide-react";
import type { ComponentType, SVGProps } from "react";
import { I18nKey } from "#/i18n/declaration.ts";
import { SvgPlugin } from "#/icons/plugin.tsx";
import { SvgServerProcess } from "#/icons/server-process.tsx";
import { SvgSkills } from "#/icons/skills.tsx";

type ExtensionsPath = "/marketplace" | "/mcp" | "/skills" | "/plugins" | "/apps";

export type ExtensionsNavItem = {
  to: ExtensionsPath;
  label: I18nKey;
  icon: ComponentType<SVGProps<SVGSVGElement>>;
};

/**
 * The order here is the order in the navigation, since filtering keeps it.
 */
export const EXTENSIONS_NAV_ITEMS: readonly ExtensionsNavItem[] = [
  { to: "/marketplace", label: I18nKey.MARKETPLACES$TITLE, icon: Store },
  { to: "/mcp", label: I18nKey.MARKETPLACES$KIND_MCP, icon: SvgServerProcess },
  { to: "/skills", label: I18nKey.SETTINGS$SKILLS_TITLE, icon: SvgSkills },
  { to: "/plugins", label: I18nKey.SETTINGS$PLUGINS_TITLE, icon: SvgPlugin },
  { to: "/apps", label: I18nKey.MARKETPLACES$KIND_APP, icon: Blocks },
];

/** What the active backend has of all this. */
export type ExtensionsSupport = {
  isCloud: boolean;
  hasMarketplace: boolean;
  hasApps: boolean;
  /** Its agent profiles hold all that there is to say of an agent. */
  hasUnifiedProfiles: boolean;
};

/** Where profiles hold all of an agent, its servers and skills are edited with them. */
export function resolveExtensionsPath(
  path: ExtensionsPath,
  { hasUnifiedProfiles }: Pick<ExtensionsSupport, "hasUnifiedProfiles">,
): ExtensionsPath | "/agents" {
  // Only servers and skills move to "/agents"; other paths come back unchanged.
  return hasUnifiedProfiles && (path === "/mcp" || path === "/skills") ? "/agents" : path;
}

export function isExtensionsNavItemVisible(
  path: ExtensionsPath,
  { isCloud, hasMarketplace, hasApps }: Omit<ExtensionsSupport, "hasUnifiedProfiles">,
): boolean {
  if (path === "/marketplace") return hasMarketplace;
  // An agent server always lists apps, a cloud only with `hasApps`. Plugins below are for agent
  // servers alone, while "/mcp" and "/skills" pass here in any case.
  if (path === "/apps") return hasApps || !isCloud;
  return path !== "/plugins" || !isCloud;
}

/**
 * With unified profiles "/mcp" resolves to "/agents", no longer equals itself and drops out.
 */
export const listExtensionsNavItems = (support: ExtensionsSupport): ExtensionsNavItem[] =>
  EXTENSIONS_NAV_ITEMS.filter(
    ({ to }) =>
      resolveExtensionsPath(to, support) === to && isExtensionsNavItemVisible(to, support),
  );
