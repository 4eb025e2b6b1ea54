import { createElement, type ReactNode } from "react";
import { McpLogoBadge, type McpLogoBadgeSize } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { McpLogoStackBadge } from "#/components/blocks/mcp/mcp-logo-stack-badge.tsx";
import { findIntegration } from "#/manifests/find-integration.ts";
import {
  type AutomationCatalogEntry,
  getTemplateLogoIds,
} from "#/utils/automations/automation-catalogue.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { MANIFEST_ICON_BY_SLUG } from "./manifest-icons.ts";

/** The drawing that its publisher has chosen for it. */
export function renderAutomationGlyph({ icon }: AutomationCatalogEntry): ReactNode {
  const glyph = getOwn(MANIFEST_ICON_BY_SLUG, String(icon));
  return glyph && createElement(glyph, { strokeWidth: 2.25 });
}

/** The services that stand for it where it has no drawing. */
export const getLogoEntries = (entry: AutomationCatalogEntry) =>
  getTemplateLogoIds(entry).flatMap((id) => findIntegration(id) ?? []);

type AutomationCardIconProps = {
  automation: AutomationCatalogEntry;
  /** Of a glyph. Logos always take the full size. */
  size?: McpLogoBadgeSize;
  testId?: string;
};

/** The glyph of a ready-made automation, or else the logos of what it works with. */
export function AutomationCardIcon({ automation, size = "md", testId }: AutomationCardIconProps) {
  const glyph = renderAutomationGlyph(automation);
  return glyph ? (
    <McpLogoBadge size={size} testId={testId} fallback={glyph} />
  ) : (
    <McpLogoStackBadge entries={getLogoEntries(automation)} testId={testId} />
  );
}
