/*
 * Decides whether an automation fits the chosen filters and the typed query, and how each service
 * it works with is connected. The functions are pure: the caller passes in the servers and the
 * lookup for native integrations. The catalogue list uses the matching, while the launch steps
 * install what is reported as "missing".
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import type { NativeGitIntegration } from "#/hooks/cloud/use-native-git-integrations.ts";
import { getAutomationLaunchPrompt } from "#/manifests/automation-catalogue-entries.ts";
import { findIntegration } from "#/manifests/find-integration.ts";
import {
  type AutomationCatalogEntry,
  getIntegrationIds,
  getRequiredIntegrationIds,
  getTemplateIntegrationIds,
  getTemplateTriggerKinds,
} from "#/utils/automations/automation-catalogue.ts";
import { findInstalledEntryMatch } from "#/utils/extensions/match-mcp-server.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { isMcpInstallableEntry } from "#/utils/extensions/mcp-connection-options.ts";
import type { TemplateFilters } from "./template-filters.ts";

/**
 * A filter that is null lets everything pass; when both are set, both have to match.
 */
export function automationMatchesFilters(
  automation: AutomationCatalogEntry,
  { integrationId, trigger }: TemplateFilters,
): boolean {
  return (
    (!integrationId || getTemplateIntegrationIds(automation).includes(integrationId)) &&
    (!trigger || getTemplateTriggerKinds(automation).includes(trigger))
  );
}

/** Those by which the automations can be filtered. */
export const collectIntegrationIds = (automations: readonly AutomationCatalogEntry[]): string[] => [
  ...new Set(automations.flatMap(getTemplateIntegrationIds)),
];

/**
 * Texts are joined with spaces, so a query may span two neighbours: "triage issue" finds the name
 * "Triage" followed by the category "Issue tracking".
 */
export function automationMatchesQuery(automation: AutomationCatalogEntry, query: string): boolean {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return true;
  const { name, category, description } = automation;
  const integrations = getIntegrationIds(automation).flatMap((id) => {
    const entry = findIntegration(id);
    return [entry?.name, id, ...(entry?.keywords ?? [])];
  });
  // Drops what isn't a string, such as the name of an integration without a catalogue entry.
  return [name, category, description, getAutomationLaunchPrompt(automation), ...integrations]
    .filter((text) => typeof text === "string")
    .join(" ")
    .toLowerCase()
    .includes(wanted);
}

/** How things stand with one of the services that an automation works with. */
export type IntegrationState = "connected" | "missing" | "unknown" | "external" | "optional";

export type TemplateConnections = {
  installedServers: readonly InstalledMcpServer[];
  /**
   * An integration that exists but isn't connected still counts: it keeps the service from being
   * "external".
   */
  getNativeIntegration: (id: string) => NativeGitIntegration | null;
};

export function getTemplateIntegrations(
  automation: AutomationCatalogEntry,
  { installedServers, getNativeIntegration }: TemplateConnections,
): { id: string; entry: IntegrationCatalogEntry | undefined; state: IntegrationState }[] {
  const required = getRequiredIntegrationIds(automation);
  return getIntegrationIds(automation).map((id) => {
    const entry = findIntegration(id);
    const native = getNativeIntegration(id);
    const isInstalled = entry && findInstalledEntryMatch(entry, installedServers);
    // The order matters. A required service that can't be connected here ends as "external" before
    // `required` is looked at, so it never blocks a launch as "missing". A required one with an
    // unconnected native integration skips that branch and is "missing".
    const state =
      native?.isConnected || isInstalled
        ? "connected"
        : !entry
          ? "unknown"
          : !native && !isMcpInstallableEntry(entry)
            ? "external"
            : required.includes(id)
              ? "missing"
              : "optional";
    return { id, entry, state };
  });
}
