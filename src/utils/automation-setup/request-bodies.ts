import type { AutomationTrigger, RepositorySource } from "#/types/automation.ts";
import {
  repositorySourcesChanged,
  toRepositorySources,
} from "#/utils/automations/repository-sources.ts";
import { parseStoredJson } from "#/utils/browser/browser-storage.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { buildEventTrigger, DEFAULT_EVENT_SOURCE, splitUniqueList } from "./event-trigger.ts";
import type { AutomationFormValues } from "./form-fields.ts";
import { deriveAutomationName } from "./form-values.ts";
import { parsePluginList } from "./plugin-list.ts";
import { buildCronTrigger, normalizeDateTime } from "./schedule-to-cron.ts";

/** Stands for an archive that hasn't been uploaded. */
export const DRAFT_TARBALL_PLACEHOLDER_PATH =
  "vq-internal://uploads/00000000-0000-0000-0000-000000000000";

/** The form, and what of it counts here. */
export type SetupRequestContext = {
  values: AutomationFormValues;
  agentProfilesOffered: boolean;
  showRunAs: boolean;
  showFactorySelect: boolean;
  showVisibility: boolean;
  /** The hosts that the user has set for git providers. */
  providerBases: Readonly<Record<string, string | null | undefined>>;
  repositoryProviders: readonly string[];
  repositoryEditable: boolean;
  existingRepositories: readonly RepositorySource[];
  existingEventTrigger?: Record<string, unknown>;
  existingPluginSpec?: Record<string, unknown>;
};

export const getAutomationName = ({ name, prompt }: AutomationFormValues): string =>
  name.trim() || deriveAutomationName(prompt);

/** Rows without a source say nothing. */
export const getPluginsToSend = ({ pluginList }: AutomationFormValues) =>
  parsePluginList(pluginList)
    .filter(({ source }) => source.trim() !== "")
    .map(({ source, ref }) =>
      dropUndefined({ source: source.trim(), ref: ref.trim() || undefined }),
    );

/** A time limit of no whole second is none. */
const getTimeout = ({ showTimeout, timeoutSeconds }: AutomationFormValues): number | undefined =>
  showTimeout && /^0*[1-9]\d*$/.test(timeoutSeconds.trim()) ? Number(timeoutSeconds) : undefined;

const getAgentProfile = ({ values, agentProfilesOffered }: SetupRequestContext) =>
  (agentProfilesOffered && values.agentProfileId.trim()) || undefined;

const getRepositories = ({ repository }: AutomationFormValues) =>
  splitUniqueList(repository, /[\n,]+/);

function buildTrigger(context: SetupRequestContext): AutomationTrigger {
  const { values, existingEventTrigger } = context;
  if (values.triggerKind === "cron") {
    return buildCronTrigger({ ...values, scheduleDateTime: normalizeDateTime(values) });
  }
  const { eventSource, eventKey, eventFilter } = values;
  const source = eventSource.trim() || DEFAULT_EVENT_SOURCE;
  return buildEventTrigger(source, eventKey, eventFilter, existingEventTrigger);
}

/** Whose it is, and what it runs with. */
function buildCommonFields(context: SetupRequestContext) {
  const { values, showRunAs, showFactorySelect, showVisibility } = context;
  const agentProfile = getAgentProfile(context);
  return {
    timeout: getTimeout(values),
    agent_profile_id: agentProfile,
    model: (!agentProfile && values.model.trim()) || undefined,
    run_as_user_id: (showRunAs && values.runAsUserId) || undefined,
    factory_id: (showFactorySelect && values.factoryId.trim()) || undefined,
    visibility: showVisibility && values.visibility === "private" ? "private" : undefined,
  };
}

/** A new automation in which an agent is given a task. */
export function buildPresetBody(context: SetupRequestContext, enabled: boolean) {
  const { values, providerBases, repositoryProviders } = context;
  const repositories = getRepositories(values);
  const plugins = getPluginsToSend(values);
  return dropUndefined({
    name: getAutomationName(values),
    prompt: values.prompt.trim() || undefined,
    trigger: buildTrigger(context),
    enabled,
    repos:
      repositories.length > 0
        ? toRepositorySources(repositories, [], providerBases, repositoryProviders)
        : undefined,
    plugins: plugins.length > 0 ? plugins : undefined,
    ...buildCommonFields(context),
  });
}

/** A new automation that runs a script. */
export function buildCustomBody(
  context: SetupRequestContext,
  tarballPath: string,
  enabled: boolean,
) {
  const { values } = context;
  return dropUndefined({
    name: getAutomationName(values),
    trigger: buildTrigger(context),
    enabled,
    tarball_path: tarballPath,
    entrypoint: values.entrypoint.trim(),
    setup_script_path: values.setupScriptPath.trim() || undefined,
    ...buildCommonFields(context),
  });
}

export const buildDraftBody = (
  context: SetupRequestContext,
  tarballPath = DRAFT_TARBALL_PLACEHOLDER_PATH,
): Record<string, unknown> =>
  context.values.kind === "custom"
    ? buildCustomBody(context, tarballPath, false)
    : buildPresetBody(context, false);

export function parsePluginConfig(text: string): Record<string, unknown> | null {
  const config = parseStoredJson(text);
  return isRecord(config) ? config : null;
}

/** The change of an existing automation. */
export function buildUpdateBody(context: SetupRequestContext): Record<string, unknown> {
  const { values, existingPluginSpec, existingRepositories, agentProfilesOffered } = context;
  const common = {
    name: getAutomationName(values),
    trigger: buildTrigger(context),
    timeout: getTimeout(values) ?? null,
    ...(context.showVisibility && { visibility: values.visibility }),
  };
  if (existingPluginSpec) return { ...common, config: parsePluginConfig(values.pluginConfig) };

  const isCustom = values.kind === "custom";
  const agentProfile = agentProfilesOffered
    ? getAgentProfile(context)
    : values.agentProfileId.trim() || undefined;
  const repositories = getRepositories(values);
  const areRepositoriesChanged =
    context.repositoryEditable && repositorySourcesChanged(repositories, existingRepositories);
  return {
    ...common,
    model: agentProfile ? null : values.model.trim() || null,
    ...((isCustom || agentProfilesOffered) && { agent_profile_id: agentProfile ?? null }),
    ...(!isCustom && { prompt: values.prompt.trim() }),
    ...(areRepositoriesChanged && {
      repos: toRepositorySources(
        repositories,
        existingRepositories,
        context.providerBases,
        context.repositoryProviders,
      ),
    }),
  };
}
