import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";

/** A ready-made automation, as far as its publisher has to follow a rule. */
export type AutomationCatalogEntry = {
  id: string;
  name: string;
  description?: unknown;
  category?: unknown;
  version?: unknown;
  /** The skill that sets it up; by default the one that has its id. */
  skill?: unknown;
  /** The more, the better known. */
  popularityRank?: unknown;
  /** What can start it, for one without a form. */
  triggers?: unknown;
  /** Names a glyph. */
  icon?: unknown;
  requires: {
    /** By the id of the integration. */
    integrations: Record<string, unknown>;
    /** What the deployment itself has to be connected to. */
    builtInIntegrations?: unknown;
  };
  setup?: { form: Record<string, unknown> };
};

/** For entries that come from a marketplace. */
export function isAutomationCatalogEntry(value: unknown): value is AutomationCatalogEntry {
  if (!isRecord(value)) return false;
  const { id, name, requires, setup } = value;
  return (
    typeof id === "string" &&
    typeof name === "string" &&
    isRecord(requires) &&
    isRecord(requires.integrations) &&
    (setup === undefined || (isRecord(setup) && isRecord(setup.form)))
  );
}

/** For showing what a publisher may have left out. */
export const getCatalogText = (value: unknown): string => (typeof value === "string" ? value : "");

export const getIntegrationIds = ({ requires }: AutomationCatalogEntry): string[] =>
  Object.keys(requires.integrations);

/** Those without which it can't be set up; the others can be connected later. */
export const getRequiredIntegrationIds = ({ requires }: AutomationCatalogEntry): string[] =>
  Object.entries(requires.integrations)
    .filter(([, declaration]) => !isRecord(declaration) || declaration.required !== false)
    .map(([id]) => id);

export function getRequiredBuiltInIntegrations({ requires }: AutomationCatalogEntry): string[] {
  const { builtInIntegrations: names } = requires;
  return Array.isArray(names) ? names.filter(isFilledText) : [];
}

/** The declared ones, and the git hosts from which its form offers repositories. */
export function getTemplateIntegrationIds(entry: AutomationCatalogEntry): string[] {
  const providers = Object.values(Object(entry.setup?.form.args))
    .filter(isRecord)
    .filter(({ type }) => type === "repo-picker")
    .map(({ provider }) => provider)
    .filter(isFilledText);
  return [...new Set([...getIntegrationIds(entry), ...providers])];
}

/** The same without the declared ones that can be connected later. */
export function getNeededIntegrationIds(entry: AutomationCatalogEntry): string[] {
  const declared = getIntegrationIds(entry);
  const required = getRequiredIntegrationIds(entry);
  return getTemplateIntegrationIds(entry).filter(
    (id) => required.includes(id) || !declared.includes(id),
  );
}

/** Those that have the logo of another. */
const LOGO_IDS: ReadonlyMap<string, string> = new Map([
  ["bitbucket_data_center", "bitbucket"],
  ["jira_dc", "jira"],
]);

export const getIntegrationLogoId = (name: string): string => LOGO_IDS.get(name) ?? name;

/** The integrations whose logos stand for the automation. */
export function getTemplateLogoIds(entry: AutomationCatalogEntry): string[] {
  const builtIn = getRequiredBuiltInIntegrations(entry).map(getIntegrationLogoId);
  return [...new Set([...getTemplateIntegrationIds(entry), ...builtIn])];
}

/** The git hosts that agents reach through an MCP server. */
const GIT_PROVIDER_IDS: readonly string[] = ["github", "gitlab", "bitbucket"];

export const isGitProviderId = (id: string): boolean => GIT_PROVIDER_IDS.includes(id);

export const TRIGGER_KINDS = ["cron", "event"] as const;
export type TriggerKind = (typeof TRIGGER_KINDS)[number];

/** What can start it. */
export function getTemplateTriggerKinds({
  setup,
  triggers,
}: AutomationCatalogEntry): TriggerKind[] {
  const ofForm = setup?.form.triggers;
  const kinds: unknown[] = isRecord(ofForm)
    ? Object.keys(ofForm)
    : Array.isArray(triggers)
      ? triggers
      : [];
  return kinds.flatMap((kind) => TRIGGER_KINDS.find((known) => known === kind) ?? []);
}

/** A company's own cloud offers other ways to these. */
const HIDDEN_WHEN_SELF_HOSTED: ReadonlySet<string> = new Set([
  "github-repo-monitor",
  "slack-standup-digest",
  "github-issue-triage",
  "github-delivery-watchdog",
  "github-stale-ci-pr-closer",
  "custom-automation",
]);

/** Whether a deployment doesn't offer the automation with the id at all. */
export const isAutomationHidden = (id: string, deploymentMode: string | null): boolean =>
  deploymentMode === "self_hosted" && HIDDEN_WHEN_SELF_HOSTED.has(id);
