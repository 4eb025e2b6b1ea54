/*
 * Picks the picture for a catalogue entry from its kind and, for servers and automations, from its
 * manifest. A manifest that fails its type guard falls through to the generic badge.
 */
import { Blocks, Package, Wrench } from "lucide-react";
import type { ReactNode } from "react";
import { AutomationCardIcon } from "#/components/blocks/automations/automation-card-icon.tsx";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { SkillIconBadge } from "#/components/blocks/skills/skill-icon-badge.tsx";
import { isAutomationCatalogEntry } from "#/utils/automations/automation-catalogue.ts";
import { isMcpCatalogEntry } from "#/utils/extensions/is-mcp-catalog-entry.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";

/**
 * Partial because skills have a badge of their own, and an `mcp` entry that gets as far as the
 * fallback passes `undefined` here.
 */
const GLYPHS: Partial<Record<CatalogueEntry["kind"], ReactNode>> = {
  app: <Blocks />,
  plugin: <Package />,
  automation: <Wrench />,
};

export function EntryLogo({ entry: { kind, name, manifest } }: { entry: CatalogueEntry }) {
  // Not handed to the skill badge, which gets the name alone.
  const testId = `catalog-entry-logo-${kind}-${name}`;
  if (kind === "skill") return <SkillIconBadge name={name} />;
  if (kind === "mcp" && isMcpCatalogEntry(manifest)) {
    return <McpLogoBadge entry={manifest} testId={testId} />;
  }
  if (kind === "automation" && isAutomationCatalogEntry(manifest)) {
    return <AutomationCardIcon automation={manifest} testId={testId} />;
  }
  return <McpLogoBadge fallback={GLYPHS[kind]} testId={testId} />;
}
