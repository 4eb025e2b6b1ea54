/*
 * Works out which parts of the form are offered, editable and relevant, from the backend's
 * capabilities, the user's permissions and the form's session. It keeps no state and derives
 * everything anew at each render. The first part is the context that request bodies are built
 * from, and the returned object adds flags about drafts, plugins and code. It reads the written
 * values and not the shown ones, so text that is still running in doesn't change the outcome.
 */
import { useAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useAutomationCapabilities } from "#/hooks/automations/use-automation-capabilities.ts";
import {
  useAutomationPermissions,
  useCurrentAutomationUserId,
} from "#/hooks/automations/use-automation-permissions.ts";
import { useCanRunAsServiceAccount } from "#/hooks/automations/use-service-accounts.ts";
import { useFactoriesSupport } from "#/hooks/factories/use-factories.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import type { SetupRequestContext } from "#/utils/automation-setup/request-bodies.ts";
import {
  supportsAutomationDrafts,
  supportsAutomationFeature,
} from "#/utils/automations/automation-capabilities.ts";
import { getRepositoryProviders } from "#/utils/automations/repository-sources.ts";
import type { SetupForm } from "./use-setup-form.ts";

/** What of the form counts here and now: not every backend can do everything, nor may everybody. */
export function useSetupContext({ session, written: values }: SetupForm) {
  const { data: capabilities } = useAutomationCapabilities();
  const { data: settings } = useSettings();
  const areProfilesAvailable = useAgentProfilesAvailable();
  const { canManage } = useAutomationPermissions();
  const canRunAs = useCanRunAsServiceAccount();
  const hasFactories = useFactoriesSupport().isSupported;
  const isInOrganisation = useCurrentAutomationUserId() !== null;

  const offers = (feature: string) => supportsAutomationFeature(capabilities, feature);
  // Only the id of an existing automation makes it an edit. A draft without one is treated as new.
  const isEditing = session.editingAutomationId !== undefined;
  const hasVisibility = isInOrganisation && offers("automationVisibility");
  // Visibility depends on the case: an edited automation must already have one, while a new one
  // shows it only as long as runAsUserId is empty. Repositories of a new automation can be edited
  // freely, but those of an existing one need both the session's explicit true and the backend's
  // repoUpdate, so an undefined permission counts as a no.
  const context: SetupRequestContext = {
    values,
    agentProfilesOffered:
      areProfilesAvailable &&
      offers(values.kind === "custom" ? "agentProfiles" : "presetAgentProfiles"),
    showRunAs: canRunAs && !isEditing,
    showFactorySelect: hasFactories && canManage && !isEditing,
    showVisibility:
      hasVisibility &&
      (isEditing ? session.existingVisibility !== undefined : values.runAsUserId === ""),
    providerBases: settings?.provider_tokens_set ?? {},
    repositoryProviders: getRepositoryProviders(capabilities?.repoProviders),
    repositoryEditable:
      !isEditing || (session.canUpdateRepositories === true && offers("repoUpdate")),
    existingRepositories: session.existingRepositories ?? [],
    existingEventTrigger: session.existingEventTrigger,
    existingPluginSpec: session.existingPluginSpec,
  };
  // usesExistingBundle holds for custom automations only: whenever one is edited, and for a new
  // one that brings an archive path, until customCode has metadata in the session.
  return {
    ...context,
    capabilities,
    isEditing,
    // While it isn't known, a try tells, and says what is wrong.
    hasDrafts: capabilities === undefined || supportsAutomationDrafts(capabilities),
    pluginConfigEditable: offers("pluginConfigUpdate"),
    /** Its code lies in an archive that the form can't show. */
    usesExistingBundle:
      values.kind === "custom" &&
      (isEditing ||
        (session.existingCustomTarballPath !== undefined &&
          session.fieldMetadata?.customCode === undefined)),
  };
}

export type SetupContext = ReturnType<typeof useSetupContext>;
