import {
  type AutomationCatalogEntry,
  getNeededIntegrationIds,
  getRequiredBuiltInIntegrations,
  getTemplateIntegrationIds,
  isAutomationHidden,
  isGitProviderId,
} from "./automation-catalogue.ts";

/** What a cloud connects without an MCP server, by the names of the products. */
export const BUILT_IN_INTEGRATION_NAMES: ReadonlyMap<string, string> = new Map([
  ["github", "GitHub"],
  ["gitlab", "GitLab"],
  ["bitbucket", "Bitbucket Cloud"],
  ["bitbucket_data_center", "Bitbucket Data Center"],
  ["azure_devops", "Azure DevOps"],
  ["jira", "Jira Cloud"],
  ["jira_dc", "Jira Data Center"],
  ["linear", "Linear"],
  ["slack", "Slack"],
]);

type Ids = ReadonlySet<string>;
const NONE: Ids = new Set();

const isBuiltInGitProvider = (id: string): boolean =>
  isGitProviderId(id) || id === "bitbucket_data_center" || id === "azure_devops";
const isJira = (id: string): boolean => id === "jira" || id === "jira_dc";
/** These know nothing of a Jira that a company runs itself. */
const reachesJiraCloudOnly = (id: string): boolean => id === "atlassian-rovo" || id === "jira";

/** An instance that has no git host at all says nothing about which one it would have. */
function getMissingIntegrations(
  entry: AutomationCatalogEntry,
  builtIn: Ids,
  connected: Ids,
): string[] {
  const hasGit = [...builtIn].some(isBuiltInGitProvider);
  const hasJira = [...builtIn].some(isJira);
  const needed = getNeededIntegrationIds(entry).filter((id) => !connected.has(id));
  const lacksJiraCloud =
    builtIn.has("jira_dc") && !builtIn.has("jira") && needed.some(reachesJiraCloudOnly);
  const lacking = [
    ...getRequiredBuiltInIntegrations(entry).filter(
      (id) => (hasGit && isBuiltInGitProvider(id)) || (hasJira && isJira(id)),
    ),
    ...needed.filter((id) => hasGit && isGitProviderId(id)),
  ].filter((id) => !builtIn.has(id));
  return [...new Set([...lacking, ...(lacksJiraCloud ? ["jira"] : [])])];
}

const getUsedBuiltInIntegrations = (entry: AutomationCatalogEntry): string[] => [
  ...getRequiredBuiltInIntegrations(entry),
  ...getTemplateIntegrationIds(entry)
    .map((id) => (reachesJiraCloudOnly(id) ? "jira" : id))
    .filter((id) => BUILT_IN_INTEGRATION_NAMES.has(id)),
];

/** By the ids of the automations. */
export type AutomationAvailability = {
  /** Not offered at all. */
  hidden: Ids;
  /** With what the instance lacks for them. */
  unlikely: ReadonlyMap<string, string[]>;
  /** With what they would use of that which is connected already. */
  suggested: ReadonlyMap<string, string[]>;
};

type Surroundings = {
  deploymentMode: string | null;
  /** Null while the instance has not told. */
  builtInIntegrations: Ids | null;
  /** By the user. */
  connectedIntegrations: Ids;
};

/** Which ready-made automations fit what is there. */
export function getAutomationAvailability(
  { deploymentMode, builtInIntegrations, connectedIntegrations: connected }: Surroundings,
  entries: readonly AutomationCatalogEntry[],
): AutomationAvailability {
  const builtIn = deploymentMode === "self_hosted" ? builtInIntegrations : null;
  const hidden = new Set<string>();
  const unlikely = new Map<string, string[]>();
  const suggested = new Map<string, string[]>();
  for (const entry of entries) {
    if (isAutomationHidden(entry.id, deploymentMode)) {
      hidden.add(entry.id);
      continue;
    }
    const missing = builtIn ? getMissingIntegrations(entry, builtIn, connected) : [];
    const used = [
      ...getUsedBuiltInIntegrations(entry).filter((id) => (builtIn ?? NONE).has(id)),
      ...getTemplateIntegrationIds(entry).filter((id) => connected.has(id)),
    ];
    if (missing.length > 0) unlikely.set(entry.id, missing);
    else if (used.length > 0) suggested.set(entry.id, [...new Set(used)]);
  }
  return { hidden, unlikely, suggested };
}

const MAX_SUGGESTED = 8;

/** Those to show first, and all others. */
export function splitBySuggestion<Entry extends { id: string }>(
  entries: readonly Entry[],
  isFeatured: (entry: Entry) => boolean,
  { suggested, unlikely }: Pick<AutomationAvailability, "suggested" | "unlikely">,
): { suggested: Entry[]; more: Entry[] } {
  const isUnlikely = ({ id }: Entry) => unlikely.has(id);
  const first = [
    ...entries.filter(({ id }) => suggested.has(id)),
    ...entries.filter(
      (entry) => !suggested.has(entry.id) && !isUnlikely(entry) && isFeatured(entry),
    ),
  ].slice(0, MAX_SUGGESTED);
  const others = entries.filter((entry) => !first.includes(entry));
  return {
    suggested: first,
    more: [...others.filter((entry) => !isUnlikely(entry)), ...others.filter(isUnlikely)],
  };
}
