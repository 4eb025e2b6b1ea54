import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import {
  Activity,
  Bot,
  CircleAlert,
  LayoutDashboard,
  Library,
  ShieldCheck,
  Sparkles,
  Timer,
} from "lucide-react";
import type { ReactNode } from "react";
import { McpLogoBadge, type McpLogoBadgeSize } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { McpLogoStackBadge } from "#/components/blocks/mcp/mcp-logo-stack-badge.tsx";
import {
  type AutomationCatalogEntry,
  getTemplateLogoIds,
} from "#/utils/automations/automation-catalogue.ts";
import { getOwn } from "#/utils/data/get-own.ts";

/** By the names under which publishers of automations choose from them. */
const GLYPHS: Partial<Record<string, ReactNode>> = {
  "layout-dashboard": <LayoutDashboard strokeWidth={2.25} />,
  sparkles: <Sparkles strokeWidth={2.25} />,
  library: <Library strokeWidth={2.25} />,
  bot: <Bot strokeWidth={2.25} />,
  "circle-alert": <CircleAlert strokeWidth={2.25} />,
  activity: <Activity strokeWidth={2.25} />,
  timer: <Timer strokeWidth={2.25} />,
  "shield-check": <ShieldCheck strokeWidth={2.25} />,
};

const INTEGRATIONS = new Map(INTEGRATION_CATALOG.map((entry) => [entry.id, entry]));

type AutomationCardIconProps = {
  automation: AutomationCatalogEntry;
  /** Of a glyph. Logos always take the full size. */
  size?: McpLogoBadgeSize;
  testId?: string;
};

/** The glyph of a ready-made automation, or else the logos of what it works with. */
export function AutomationCardIcon({ automation, size = "md", testId }: AutomationCardIconProps) {
  const glyph = getOwn(GLYPHS, String(automation.icon));
  if (glyph) return <McpLogoBadge size={size} testId={testId} fallback={glyph} />;
  const entries = getTemplateLogoIds(automation).flatMap((id) => INTEGRATIONS.get(id) ?? []);
  return <McpLogoStackBadge entries={entries} testId={testId} />;
}
