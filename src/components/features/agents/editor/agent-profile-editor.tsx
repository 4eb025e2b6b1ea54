/*
 * Lets the user create or change an agent profile: the name and the choice of LLM profiles are
 * kept here, while `AgentSettingsScreen` supplies the settings. The form is mounted only after the
 * LLM profiles have loaded or failed to load, as its LLM choice takes them from the first render
 * on. To save, it builds a draft through the screen's control, adds the LLM choice for "velquin"
 * agents and passes the result to `saveOpenedProfile`. A true result closes the editor; a false
 * one or an error leaves it open with the user's input.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { AgentProfileDraft, LlmProfileList } from "@velquin/agent-server-client";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ProfileNameInput } from "#/components/shared/inputs/profile-name-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import {
  displayErrorToast,
  displayRequestErrorToast,
  displaySuccessToast,
} from "#/utils/toasts.tsx";
import { isValidProfileName } from "#/utils/profiles/profile-name.ts";
import { isLockedDefaultProfile } from "../is-locked-default-profile.ts";
import { AgentSettingsScreen } from "../settings-form/agent-settings-screen.tsx";
import type { AgentProfileSaveControl } from "../settings-form/use-agent-settings-form.ts";
import { LlmPicker } from "./llm-picker.tsx";
import type { OpenedAgentProfile } from "./open-agent-profile.ts";
import { saveOpenedProfile } from "./save-opened-profile.ts";
import { useLlmChoice } from "./use-llm-choice.ts";

type AgentProfileEditorProps = {
  opened: OpenedAgentProfile;
  /** Leads back, with or without a save: what is not saved is dropped. */
  onClose: () => void;
};

/** Creates an agent profile or changes one. */
export function AgentProfileEditor(props: AgentProfileEditorProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A refresh may fail later on; the choice goes on with what it has.
  const { data: llmProfiles, isLoading } = useLlmProfiles();
  // Swapping the form for the spinner would lose what was typed, but React Query's `isLoading`
  // stays false while a list that is already at hand is fetched again.
  return (
    <div data-testid="agent-profile-editor" className="flex flex-col gap-6">
      <BackNavButton onClick={props.onClose}>{t(I18nKey.BUTTON$BACK)}</BackNavButton>
      {isLoading ? (
        <LoadingSpinner size="large" className="mx-auto my-6" />
      ) : (
        <AgentProfileForm {...props} llmProfiles={llmProfiles} />
      )}
    </div>
  );
}

/**
 * Keeps the typed name and judges it. As long as the list of profiles is absent, no name counts as
 * taken.
 */
function useProfileName({ loaded }: OpenedAgentProfile) {
  const { data: list } = useAgentProfiles();
  const [name, setName] = useState(loaded?.name ?? "");
  const isValid = isValidProfileName(name, { isRequired: true });
  // The profile's own entry doesn't count: with "a" loaded and "b" in the list, "b" is taken but a
  // return to "a" isn't. The id covers a list that already has this profile under a new name while
  // `loaded` has the old one. A new profile has no entry of its own, so any match counts.
  const isTaken =
    isValid &&
    name !== loaded?.name &&
    (list?.profiles.some((profile) => profile.name === name && profile.id !== loaded?.id) ?? false);
  return {
    name,
    isTaken,
    isAcceptable: isValid && !isTaken,
    setName,
  };
}

function AgentProfileForm({
  opened,
  onClose,
  llmProfiles,
}: AgentProfileEditorProps & { llmProfiles: LlmProfileList | undefined }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { loaded, override } = opened;
  // Goes by the loaded name and not by the typed one, so a new profile is never locked and typing
  // can't lock the field.
  const isDefaultProfile = loaded !== null && isLockedDefaultProfile(loaded.name);
  const profileName = useProfileName(opened);
  const { name } = profileName;
  const llmChoice = useLlmChoice(loaded, llmProfiles);

  const saving = useMutation({
    // The draft and credentials come as variables because the draft exists only once `save` has
    // built it.
    mutationFn: ({
      fields,
      credentials,
    }: {
      fields: AgentProfileDraft;
      credentials: AgentProfileSaveControl["credentials"];
    }) => saveOpenedProfile(queryClient, opened, name, fields, credentials),
    // Belongs to the mutation itself, so it runs even when the user has gone back during the save,
    // and they still learn that it worked. A false result brings no toast.
    onSuccess(isSaved) {
      const message = loaded ? I18nKey.SETTINGS$PROFILE_UPDATED : I18nKey.SETTINGS$PROFILE_CREATED;
      if (isSaved) displaySuccessToast(t(message, { name }));
    },
    onError: (error) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC)),
    meta: { disableToast: true },
  });

  function save({ buildAgentProfileFields, credentials }: AgentProfileSaveControl) {
    let fields: AgentProfileDraft;
    // Building the draft may throw. That ends the save before any request, and the user sees the
    // error's own message, or the generic one if it is empty.
    try {
      fields = buildAgentProfileFields();
    } catch (error) {
      displayErrorToast((error instanceof Error && error.message) || t(I18nKey.ERROR$GENERIC));
      return;
    }
    // For an "acp" agent the LLM choice is left out, and the lack of an LLM doesn't keep it from
    // being saved.
    if (fields.agent_kind === "velquin") {
      const { defaultRef, available } = llmChoice;
      // An empty reference means that conversations would have no LLM to start with.
      if (!defaultRef) {
        displayErrorToast(t(I18nKey.SETTINGS$AGENT_PROFILE_LLM_REQUIRED));
        return;
      }
      // The choice made here wins over any references already in the draft.
      fields = { ...fields, llm_profile_ref: defaultRef, available_llm_profile_refs: available };
    }
    // Only as long as the editor is there: the user may have gone on to another one.
    const closeAfterSave = (isSaved: boolean) => isSaved && onClose();
    // React Query drops a callback given to `mutate` once the component is unmounted; in the
    // options of `useMutation` it would still run and could close an editor opened since.
    saving.mutate({ fields, credentials }, { onSuccess: closeAfterSave });
  }

  // A new profile can be saved without further changes. For a loaded one, other LLMs count only
  // while the agent is "velquin", because `save` ignores them otherwise: with "acp" and nothing
  // else changed, the button stays disabled.
  const hasSomethingToSave = ({ isDirty, agentType }: AgentProfileSaveControl) =>
    !loaded ||
    isDirty ||
    name !== loaded.name ||
    (agentType === "velquin" && llmChoice.isChanged());

  // The name field and the LLM picker are handed to the screen as elements, so their state stays
  // in this component. The buttons come from a function, as they need the screen's current control
  // both to be enabled and to save.
  return (
    <AgentSettingsScreen
      agentSettingsOverride={override}
      isDefaultProfile={isDefaultProfile}
      firstSection={opened.firstSection}
      profileNameField={
        <div className="flex flex-col gap-4">
          <div className="flex flex-col gap-1">
            <Typography.PageTitle>
              {t(loaded ? I18nKey.SETTINGS$EDIT_AGENT_PROFILE : I18nKey.SETTINGS$ADD_AGENT_PROFILE)}
            </Typography.PageTitle>
            <Typography.Paragraph className="text-muted wrap-anywhere">
              {loaded
                ? t(I18nKey.SETTINGS$PROFILE_LOADED, { name: loaded.name })
                : t(I18nKey.SETTINGS$AGENT_PROFILE_SAVE_HINT)}
            </Typography.Paragraph>
          </div>
          <ProfileNameInput
            testId="agent-profile-name"
            value={name}
            onChange={profileName.setName}
            isRequired
            isDisabled={isDefaultProfile}
            error={profileName.isTaken && t(I18nKey.SETTINGS$AGENT_PROFILE_NAME_TAKEN)}
          />
          {isDefaultProfile && (
            <p className="text-muted text-xs">{t(I18nKey.SETTINGS$AGENT_PROFILE_DEFAULT_LOCKED)}</p>
          )}
        </div>
      }
      llmPicker={
        <LlmPicker list={llmProfiles} choice={llmChoice} isDefaultProfile={isDefaultProfile} />
      }
    >
      {(control) => (
        <div className="flex justify-end gap-2">
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled={saving.isPending}
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId="save-agent-profile"
            type="button"
            variant="primary"
            aria-busy={saving.isPending}
            isDisabled={
              saving.isPending ||
              !profileName.isAcceptable ||
              !control.isValid ||
              !hasSomethingToSave(control)
            }
            onClick={() => save(control)}
          >
            {t(saving.isPending ? I18nKey.SETTINGS$SAVING : I18nKey.BUTTON$SAVE)}
          </BrandButton>
        </div>
      )}
    </AgentSettingsScreen>
  );
}
