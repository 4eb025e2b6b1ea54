import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import type { NativeGitIntegration } from "#/hooks/cloud/use-native-git-integrations.ts";
import { getResponderIntegrationIds } from "#/manifests/automation-interface.ts";
import { findIntegration } from "#/manifests/find-integration.ts";
import {
  type AutomationCatalogEntry,
  getNeededIntegrationIds,
  getRequiredIntegrationIds,
  isGitProviderId,
} from "#/utils/automations/automation-catalogue.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";
import { findInstalledEntryMatch } from "#/utils/extensions/match-mcp-server.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import {
  getInstallableMcpConnectionOptions,
  isMcpInstallableEntry,
} from "#/utils/extensions/mcp-connection-options.ts";
import { getTemplateIntegrations } from "./match-templates.ts";

/** What the active backend has. */
export type LaunchSurroundings = {
  backendKind: "local" | "cloud";
  isSelfHostedCloud: boolean;
  /** Those that are switched on. */
  servers: readonly InstalledMcpServer[];
  secretNames: readonly string[];
  getNativeIntegration: (integrationId: string) => NativeGitIntegration | null;
  /** What a cloud offers without an MCP server; null for an agent server. */
  builtInIntegrations: ReadonlySet<string> | null;
  /** Of those, the ones beside git hosts that the user has connected. */
  connectedServices: readonly string[];
};

/** What the user is asked before a ready-made automation can start. */
export type LaunchStep = { automation: AutomationCatalogEntry } & (
  | { kind: "responder" }
  | { kind: "built-in"; integration: IntegrationCatalogEntry; isConnected: boolean }
  | { kind: "provider-notice"; providers: IntegrationCatalogEntry[] }
  /** One after another; the first has its dialog open. */
  | { kind: "install"; queue: [IntegrationCatalogEntry, ...IntegrationCatalogEntry[]] }
);

/** What a cloud does by itself once its integration is connected. */
const BUILT_IN_BY_AUTOMATION: ReadonlyMap<string, string> = new Map([
  ["slack-channel-monitor", "slack"],
  ["github-issue-to-pr", "github"],
  ["gitlab-issue-to-mr", "gitlab"],
  ["jira-issue-to-pr", "jira"],
  ["jira-issue-to-gitlab-mr", "jira"],
  ["jira-issue-to-bitbucket-pr", "jira"],
  ["linear-issue-to-github-pr", "linear"],
  ["linear-issue-to-gitlab-mr", "linear"],
  ["linear-issue-to-bitbucket-pr", "linear"],
]);

const findIntegrations = (ids: readonly string[]): IntegrationCatalogEntry[] =>
  ids.flatMap((id) => findIntegration(id) ?? []);

/** It only answers what happens elsewhere, so it has to listen all the time. */
function isResponderAutomation(automation: AutomationCatalogEntry): boolean {
  const required = getRequiredIntegrationIds(automation);
  const responders = getResponderIntegrationIds();
  return required.length > 0 && required.every((id) => responders.includes(id));
}

function getBuiltInChoice(
  automation: AutomationCatalogEntry,
  { builtInIntegrations, connectedServices, getNativeIntegration }: LaunchSurroundings,
): LaunchStep | null {
  const id = BUILT_IN_BY_AUTOMATION.get(automation.id);
  if (!id || !builtInIntegrations?.has(id)) return null;
  const integration = findIntegration(id);
  const isConnected =
    connectedServices.includes(id) || getNativeIntegration(id)?.isConnected === true;
  return integration ? { kind: "built-in", automation, integration, isConnected } : null;
}

/** The git hosts that it can't do without, and which a company's own cloud reaches in no way. */
function getUnconfiguredProviders(
  automation: AutomationCatalogEntry,
  { isSelfHostedCloud, servers, secretNames, getNativeIntegration }: LaunchSurroundings,
): IntegrationCatalogEntry[] {
  if (!isSelfHostedCloud) return [];
  const needed = getNeededIntegrationIds(automation).filter(isGitProviderId);
  return findIntegrations(needed).filter((entry) => {
    const hasToken = getInstallableMcpConnectionOptions(entry).some(
      ({ auth: { credentialSecretName: name } }) => name && secretNames.includes(name),
    );
    return !getNativeIntegration(entry.id) && !findInstalledEntryMatch(entry, servers) && !hasToken;
  });
}

/** The integrations without which it can't run, and which the user can connect here. */
function getIntegrationsToInstall(
  automation: AutomationCatalogEntry,
  { servers, getNativeIntegration }: LaunchSurroundings,
): IntegrationCatalogEntry[] {
  const asksForToken = Object.hasOwn(Object(automation.setup?.form.args), "githubTokenSecret");
  return getTemplateIntegrations(automation, { installedServers: servers, getNativeIntegration })
    .filter(({ id, state }) => state === "missing" && !(asksForToken && id === "github"))
    .flatMap(({ entry }) => entry ?? []);
}

/** What is still to be installed, also of `wanted`; null when the automation can start. */
export function getInstallStep(
  automation: AutomationCatalogEntry,
  surroundings: LaunchSurroundings,
  wanted: readonly IntegrationCatalogEntry[] = [],
): LaunchStep | null {
  const [first, ...others] = uniqueById([
    ...wanted.filter(isMcpInstallableEntry),
    ...getIntegrationsToInstall(automation, surroundings),
  ]);
  return first ? { kind: "install", automation, queue: [first, ...others] } : null;
}

/** What comes first after the automation has been chosen; null when it can start at once. */
export function getFirstStep(
  automation: AutomationCatalogEntry,
  surroundings: LaunchSurroundings,
): LaunchStep | null {
  if (surroundings.backendKind === "local" && isResponderAutomation(automation)) {
    return { kind: "responder", automation };
  }
  const choice = getBuiltInChoice(automation, surroundings);
  if (choice) return choice;
  const providers = getUnconfiguredProviders(automation, surroundings);
  if (providers.length > 0) return { kind: "provider-notice", automation, providers };
  return getInstallStep(automation, surroundings);
}
