/*
 * Works out what a template's form asks on the active backend and joins it with the kept answers.
 * Triggers and actions are narrowed to what is supported, the kinds picked from them decide the
 * fields, and the fields decide which kept answers enter the request. Answers and choices live in
 * the template setup store; the returned setters write there, and the subscription to the store
 * brings the change back through this hook.
 */
import { useAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useManifestCapabilities } from "#/hooks/automations/use-manifest-capabilities.ts";
import { useNativeGitIntegrations } from "#/hooks/cloud/use-native-git-integrations.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import {
  actionKinds,
  buildSetupFieldOverrides,
  getSetupFields,
  getSetupFormDefaults,
  getSetupTriggerKinds,
  isTarballAction,
  type SetupFieldOverrides,
  type SetupFormValue,
} from "#/manifests/setup-form.ts";
import type { SetupFields, SetupManifestEntry } from "#/manifests/setup-manifest.ts";
import {
  getMissingBundleEndpoints,
  getSupportedActionKinds,
  getSupportedTriggerKinds,
} from "#/manifests/setup-support.ts";
import { getTemplateSetup, useTemplateSetupStore } from "#/stores/template-setup-store.ts";
import { supportsAutomationFeature } from "#/utils/automations/automation-capabilities.ts";
import { getRepositoryProviders } from "#/utils/automations/repository-sources.ts";
import type { TemplateRequest } from "./create-from-setup.ts";

/** Fields that ask for what a company's own cloud has already connected, by the integration. */
const ANSWERED_BY_INTEGRATION: Readonly<Record<string, string>> = { githubTokenSecret: "github" };

/** The chosen kind, unless the deployment doesn't offer it. */
const pickKind = <Kind extends string>(
  chosen: string | undefined,
  offered: readonly Kind[],
  declared: readonly Kind[],
): Kind | null => offered.find((kind) => kind === chosen) ?? offered[0] ?? declared[0] ?? null;

/** Profiles are only asked for when the form offers them. */
function useLlmProfileOptions(fields: SetupFields) {
  const names = Object.keys(fields).filter((name) => fields[name]?.type === "llm-profile");
  // The hook is called in any case, as React requires; `enabled` is what holds the request back
  // when no field has this type.
  const { data, isLoading } = useLlmProfiles({ enabled: names.length > 0 });
  const options = data?.profiles.map(({ name }) => ({ value: name, label: name }));
  // Without data there are no overrides at all, rather than overrides with empty option lists.
  const overrides: SetupFieldOverrides = options
    ? Object.fromEntries(names.map((name) => [name, { options }]))
    : {};
  return { overrides, isLoading };
}

/** What the form of a template asks on the active backend, and what the user has answered. */
export function useSetupForm(entry: SetupManifestEntry) {
  const { setup } = entry;
  const { capabilities, supported, unmet, isLoading } = useManifestCapabilities(entry);
  const integrations = useNativeGitIntegrations();
  const hasAgentProfiles = useAgentProfilesAvailable();
  const kept = useTemplateSetupStore((state) => getTemplateSetup(state, entry.id));
  // The actions are read once through getState, which adds no subscription to the one above.
  const { change, answer } = useTemplateSetupStore.getState();

  const declaredTriggers = getSetupTriggerKinds(setup);
  // While the capabilities are unknown, every declared kind counts as offered, so a kept choice
  // isn't swapped for another during loading.
  const offeredTriggers = capabilities
    ? getSupportedTriggerKinds(entry, capabilities)
    : declaredTriggers;
  const declaredActions = actionKinds(setup);
  // A kind that the capabilities allow is still dropped when it lacks bundle endpoints.
  const offeredActions = (
    capabilities ? getSupportedActionKinds(entry, capabilities) : declaredActions
  ).filter((kind) => getMissingBundleEndpoints(entry, kind).length === 0);
  // If "b" was chosen but only "a" and "c" are offered, "a" is taken. With nothing offered, the
  // first declared kind serves, so that the fields can still be worked out; null is left for a
  // template that declares none.
  const triggerKind = pickKind(kept.triggerKind, offeredTriggers, declaredTriggers);
  const actionKind = pickKind(kept.actionKind, offeredActions, declaredActions);
  // Asked again for the picked kind, since it may be a declared one that the filter above has
  // dropped. Endpoints missing here make the form unsupported and are listed in `unmet`.
  const missingEndpoints = getMissingBundleEndpoints(entry, actionKind);

  const fields = getSetupFields(setup, triggerKind, actionKind);
  const showsAgentProfile =
    hasAgentProfiles &&
    supportsAutomationFeature(capabilities, "agentProfiles") &&
    isTarballAction(entry, actionKind);
  // A kept profile is ignored while the form can't show one, so that it neither enters the request
  // this way nor hides the model field.
  const agentProfileId = showsAgentProfile ? kept.answers.agent_profile_id : undefined;
  // Later spreads win, so kept answers replace defaults. Answers to fields of another trigger or
  // action are left out here, but this doesn't delete them from the store. The profile is added
  // separately because the filter only lets through names found in `fields`.
  const values: Record<string, SetupFormValue> = {
    ...getSetupFormDefaults(setup, triggerKind, actionKind),
    ...Object.fromEntries(Object.entries(kept.answers).filter(([name]) => name in fields)),
    ...(agentProfileId && { agent_profile_id: agentProfileId }),
  };

  function isAsked(name: string): boolean {
    // An agent profile brings its own model.
    if (fields[name]?.type === "llm-profile") return !agentProfileId;
    // On a self-hosted deployment, githubTokenSecret is no longer asked once the github
    // integration is connected. In other modes it is asked regardless.
    const isSelfHosted = integrations.deploymentMode === "self_hosted";
    const integration = isSelfHosted && ANSWERED_BY_INTEGRATION[name];
    return !integration || !integrations.getNativeIntegration(integration)?.isConnected;
  }
  const llmProfiles = useLlmProfileOptions(fields);
  // The values cover fields that aren't asked as well; those are only taken out of `shownFields`.
  const request: TemplateRequest = {
    entry,
    values,
    options: {
      triggerKind,
      actionKind,
      repoProviders: getRepositoryProviders(capabilities?.repoProviders),
    },
  };
  return {
    request,
    shownFields: Object.entries(fields).filter(([name]) => isAsked(name)),
    overrides: {
      ...buildSetupFieldOverrides(setup, capabilities, triggerKind, actionKind),
      ...llmProfiles.overrides,
    },
    triggerKind,
    offeredTriggers,
    actionKind,
    /** None when the template declares no choice. */
    offeredActions: declaredActions.length > 1 ? offeredActions : [],
    showsAgentProfile,
    isLoading,
    areProfilesLoading: llmProfiles.isLoading,
    isSupported: supported !== false && missingEndpoints.length === 0,
    unmet: [...unmet, ...missingEndpoints],
    setAnswer: (name: string, value: SetupFormValue) => answer(entry.id, name, value),
    chooseTrigger: (kind: string) => change(entry.id, { triggerKind: kind }),
    chooseAction: (kind: string) => change(entry.id, { actionKind: kind }),
  };
}

export type SetupForm = ReturnType<typeof useSetupForm>;
