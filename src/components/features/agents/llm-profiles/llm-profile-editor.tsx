/*
 * Renders the form that creates or changes a language model profile, and runs its save. A stored
 * profile is first fetched with its secrets encrypted, then handed to the same form that a new one
 * gets at once. The settings form inside reports its values through a control object, from which
 * come the suggested name, whether a key is kept and whether saving is possible. A submit reads
 * the current base configuration, merges the changes into it, tries the model out where it can and
 * stores the result, all on the backend that was active when the editor was mounted.
 */
import { useQuery } from "@tanstack/react-query";
import type { LlmConfig, LlmProfile, LlmProfileSummary } from "@velquin/agent-server-client";
import { type FormEvent, useEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { LlmSettingsScreen } from "#/components/blocks/llm/llm-settings-screen.tsx";
import { LlmSettingsInputsSkeleton } from "#/components/blocks/settings-form/llm-settings-inputs-skeleton.tsx";
import type { SettingsSaveControl } from "#/components/blocks/settings-form/settings-save-control.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ProfileNameInput } from "#/components/shared/inputs/profile-name-input.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAgentSettingsSchema } from "#/hooks/settings/use-settings-schema.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { shouldRetryTransientError } from "#/query-client-config.ts";
import { useDefaultModel, useDefaultModelReady } from "#/stores/free-models-store.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import {
  buildProfileLlmConfig,
  keepsStoredKey,
  profileConfigToFormValues,
  usesOtherKey,
} from "#/utils/profiles/llm-profile-form.ts";
import { isValidProfileName } from "#/utils/profiles/profile-name.ts";
import {
  buildNewLlmProfileFields,
  getNewLlmProfileValues,
} from "#/components/blocks/llm/new-llm-profile-fields.ts";
import { useProfileName } from "./use-profile-name.ts";
import { useStoreLlmProfile } from "./use-store-llm-profile.ts";

type LlmProfileEditorProps = {
  /** The profile to change; absent for a new one. */
  initialProfile?: LlmProfileSummary;
  /**
   * Told as soon as the backend knows the profile by a new name. A later step may still fail: the
   * editor stays open then, and may tell of another name.
   */
  onSavedProfile: (name: string, previousName: string | null) => void;
  /** Closes the editor, also after a save. */
  onCancel: () => void;
};

/** A named language model: its key, its model and all else that the backend wants to know of it. */
export function LlmProfileEditor({ initialProfile, ...callbacks }: LlmProfileEditorProps) {
  const active = useActiveBackend();
  // What is typed or loaded here never goes to a backend that the user has switched to since.
  const [environment] = useState(active);
  const props = { ...callbacks, environment };
  // Keyed by name, so that another profile starts from its own data and not from what was typed
  // for the last one.
  return initialProfile ? (
    <StoredProfileForm key={initialProfile.name} name={initialProfile.name} {...props} />
  ) : (
    <ProfileForm {...props} />
  );
}

type FormProps = Omit<LlmProfileEditorProps, "initialProfile"> & { environment: ActiveBackend };

function StoredProfileForm({ name, ...props }: FormProps & { name: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { environment } = props;
  const { data: profile } = useQuery({
    // Apart from all that is refreshed: the form begins with it once.
    queryKey: ["edited-llm-profile", environment.backend.id, environment.orgId, name],
    queryFn: () => connect(environment, ProfilesService).getProfile(name, "encrypted"),
    retry: shouldRetryTransientError,
    staleTime: Infinity,
    // It holds secrets, if only as ciphertext.
    gcTime: 0,
  });
  // The form mounts only once the profile is there: its hooks take the name and configuration as
  // initial state and would ignore a profile that came later.
  if (profile) return <ProfileForm profile={profile} {...props} />;
  return (
    <div className="flex flex-col gap-6">
      <LlmSettingsInputsSkeleton />
      {/* The profile may never come, and who has no keyboard finds no other way out of the dialog. */}
      <BrandButton type="button" variant="secondary" onClick={props.onCancel} className="self-end">
        {t(I18nKey.BUTTON$CANCEL)}
      </BrandButton>
    </div>
  );
}

function ProfileForm({
  environment,
  profile,
  onSavedProfile,
  onCancel,
}: FormProps & { profile?: LlmProfile }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings } = useSettings();
  const { data: schema, isLoading } = useAgentSettingsSchema(settings?.agent_settings_schema);
  const defaultModel = useDefaultModel() ?? DEFAULT_SETTINGS.llm_model;
  // Just a new profile waits for this, lest its fields start from a default model that isn't
  // settled yet.
  const isDefaultModelReady = useDefaultModelReady();
  const isCloud = environment.backend.kind === "cloud";
  // False in one case: a cloud with no organization selected.
  const supportsConnections = !isCloud || environment.orgId !== null;
  // Null until the settings form has reported for the first time, which holds back saving while
  // the skeleton is shown.
  const [control, setControl] = useState<SettingsSaveControl | null>(null);
  // A cloud never gives a key away, and only tells whether there is one for the model.
  const hasKey = isCloud
    ? profile?.api_key_set && !usesOtherKey(profile.config)
    : isFilledText(profile?.config.api_key);
  // Until the form reports, a key that exists counts as kept. From then on the values decide,
  // since a change to them can mean that the stored key no longer applies.
  const isKeyStored =
    profile && hasKey && (!control || keepsStoredKey(profile.config, control.values, control.view));
  const openedName = profile?.name ?? null;
  const { stored, phase, readBase, validate, store } = useStoreLlmProfile(
    environment,
    profile ?? null,
    onSavedProfile,
  );
  const { name, isTaken, setName, followModel } = useProfileName(openedName, stored);
  const isOpen = useRef(true);
  useEffect(() => {
    // Set here and not just as the initial value, because React's strict mode runs the cleanup and
    // then the effect again on the same ref.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  // The stored name counts as well as the typed one. Say "a" was opened, the rename to "b" went
  // through and the save after it failed: whoever types "a" again has the opened name in the
  // field, yet the backend still knows the profile as "b", so there is something to save.
  const isRenamed = [name, stored.name].some((current) => current !== openedName);
  // A new profile can be saved as it stands, while a stored one needs a changed field or name.
  const canSave =
    control !== null &&
    phase === "idle" &&
    isValidProfileName(name, { isRequired: true }) &&
    !isTaken &&
    (!profile || control.isDirty || isRenamed);

  // Memoized, so that typing a name doesn't hand the settings form a new object of starting values
  // at each render.
  const initialValues = useMemo(
    () =>
      profile
        ? profileConfigToFormValues(schema, profile.config)
        : getNewLlmProfileValues(schema, defaultModel),
    [profile, schema, defaultModel],
  );

  // Runs on each report of the settings form. For a stored profile followModel returns at once;
  // for a new one it renews the suggested name, which shows as long as nothing has been typed.
  function handleControlChange(next: SettingsSaveControl) {
    setControl(next);
    followModel(next.values["llm.model"]);
  }

  function buildConfig(
    { getDirtyPayload, values, view }: SettingsSaveControl,
    baseConfig: LlmConfig,
  ) {
    // A new profile also takes over fields built from the settings. A stored one sends just what
    // was changed, as the rest is in its base configuration.
    const all = profile || !settings ? {} : buildNewLlmProfileFields(schema, settings, values);
    // The order matters: Object.assign lets the later record win, so what the user changed
    // overrides what came from the settings. The filter drops whichever part has no llm record.
    const dirtyLlm = [all.llm, getDirtyPayload().llm].filter(isRecord);
    const config = buildProfileLlmConfig({
      baseConfig,
      dirtyLlm: Object.assign({}, ...dirtyLlm),
      values,
      view,
      supportsConnections,
      isCloud,
    });
    // Thrown within the try of save, so it ends as a toast and the editor stays open.
    if (!config.llmConfig.model) throw new Error(t(I18nKey.SETTINGS$MODEL_REQUIRED));
    return config;
  }

  // Reads, validates and stores in this order. A failure at any step shows a toast and keeps the
  // editor open; what store had already reported stays in its state, so the next submit goes on
  // from there.
  async function save(form: SettingsSaveControl) {
    try {
      const { llmConfig, connectionId } = buildConfig(form, await readBase());
      // A connection's key is the backend's, which alone could try it.
      if (!connectionId) await validate(name, llmConfig);
      // Whoever closes the editor while the model is tried out wants nothing saved.
      if (!isOpen.current) return;
      // From here on closing the editor stops nothing: the profile is stored, and the toast tells
      // of it even when the form has gone.
      await store(name, llmConfig);
    } catch (error) {
      displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
      return;
    }
    const message = profile ? I18nKey.SETTINGS$PROFILE_UPDATED : I18nKey.SETTINGS$PROFILE_CREATED;
    displaySuccessToast(t(message, { name }));
    // Skipped when the user has closed the editor meanwhile, since a second call could close
    // something opened after it.
    if (isOpen.current) onCancel();
  }

  function handleSubmit(event: FormEvent) {
    event.preventDefault();
    // The check covers a control that is null, which is why save can take it without asking again.
    if (canSave) void save(control);
  }

  const saveLabel = {
    idle: I18nKey.BUTTON$SAVE,
    validating: I18nKey.STATUS$VALIDATING,
    saving: I18nKey.STATUS$SAVING,
  }[phase];
  return (
    <form noValidate onSubmit={handleSubmit} className="flex flex-col gap-6">
      <ProfileNameInput
        testId="llm-profile-name"
        value={name}
        onChange={setName}
        isRequired
        error={isTaken && t(I18nKey.SETTINGS$LLM_PROFILE_NAME_TAKEN)}
      />
      {isLoading || (!profile && !isDefaultModelReady) ? (
        <LlmSettingsInputsSkeleton />
      ) : (
        <LlmSettingsScreen
          embedded
          hideSaveButton
          initialValueOverrides={initialValues}
          markInitialOverridesDirty={false}
          isKeyStored={isKeyStored}
          showProviderConnection={supportsConnections}
          onSaveControlChange={handleControlChange}
        />
      )}
      <div className="flex justify-end gap-2">
        <BrandButton type="button" variant="secondary" onClick={onCancel}>
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        <BrandButton
          testId="save-llm-profile"
          type="submit"
          variant="primary"
          isDisabled={!canSave}
        >
          {t(saveLabel)}
        </BrandButton>
      </div>
    </form>
  );
}
