import { createElement } from "react";
import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import { McpLogoBadge, type McpLogoBadgeSize } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { McpLogoStackBadge } from "#/components/blocks/mcp/mcp-logo-stack-badge.tsx";
import {
  type AutomationCatalogEntry,
  getTemplateLogoIds,
} from "#/utils/automations/automation-catalogue.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { MANIFEST_ICON_BY_SLUG } from "./manifest-icons.ts";

const INTEGRATIONS = new Map(INTEGRATION_CATALOG.map((entry) => [entry.id, entry]));

type AutomationCardIconProps = {
  automation: AutomationCatalogEntry;
  /** Of a glyph. Logos always take the full size. */
  size?: McpLogoBadgeSize;
  testId?: string;
};

/** The glyph of a ready-made automation, or else the logos of what it works with. */
export function AutomationCardIcon({ automation, size = "md", testId }: AutomationCardIconProps) {
  const glyph = getOwn(MANIFEST_ICON_BY_SLUG, String(automation.icon));
  if (glyph) {
    const drawing = createElement(glyph, { strokeWidth: 2.25 });
    return <McpLogoBadge size={size} testId={testId} fallback={drawing} />;
  }
  const entries = getTemplateLogoIds(automation).flatMap((id) => INTEGRATIONS.get(id) ?? []);
  return <McpLogoStackBadge entries={entries} testId={testId} />;
}
