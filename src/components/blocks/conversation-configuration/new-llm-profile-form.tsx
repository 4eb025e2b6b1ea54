/*
 * Asks for a name and the settings of a new LLM profile and hands both to the parent as a finished
 * config. The embedded settings screen owns the field values and reports them through a control
 * object, from which the form takes the model to propose a name and, on submit, the config. Typed
 * text goes before the proposal. The parent does the saving, reports on it and closes the form.
 */
import type { LlmConfig } from "@velquin/agent-server-client";
import { type FormEvent, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { LlmSettingsScreen } from "#/components/blocks/llm/llm-settings-screen.tsx";
import {
  buildNewLlmProfileFields,
  getNewLlmProfileValues,
} from "#/components/blocks/llm/new-llm-profile-fields.ts";
import { LlmSettingsInputsSkeleton } from "#/components/blocks/settings-form/llm-settings-inputs-skeleton.tsx";
import type { SettingsSaveControl } from "#/components/blocks/settings-form/settings-save-control.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { ProfileNameInput } from "#/components/shared/inputs/profile-name-input.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAgentSettingsSchema } from "#/hooks/settings/use-settings-schema.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useDefaultModel, useDefaultModelReady } from "#/stores/free-models-store.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { buildProfileLlmConfig } from "#/utils/profiles/llm-profile-form.ts";
import { deriveProfileNameFromModel, isValidProfileName } from "#/utils/profiles/profile-name.ts";

export function NewLlmProfileForm({
  takenNames,
  isPending,
  onSubmit,
  onCancel,
}: {
  /**
   * Compared with the trimmed name exactly, so upper and lower case make different names.
   */
  takenNames: string[];
  isPending: boolean;
  onSubmit: (name: string, llm: LlmConfig) => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const isCloud = backend.kind === "cloud";
  // Backends other than the cloud have them in any case, the cloud only within an organisation.
  // The screen and the config builder get the same answer.
  const supportsConnections = !isCloud || orgId !== null;
  const { data: settings } = useSettings();
  const { data: schema, isLoading } = useAgentSettingsSchema(settings?.agent_settings_schema);
  // The built-in default steps in when the store has no model.
  const defaultModel = useDefaultModel() ?? DEFAULT_SETTINGS.llm_model;
  const isDefaultModelReady = useDefaultModelReady();
  // Keeps the same object while the schema and the default model stay the same; otherwise each
  // letter typed into the name would hand the screen new initial values.
  const initialValues = useMemo(
    () => getNewLlmProfileValues(schema, defaultModel),
    [schema, defaultModel],
  );
  // Null until the settings screen reports for the first time, and until then nothing can be
  // submitted.
  const [control, setControl] = useState<SettingsSaveControl | null>(null);
  // Null means that nothing was typed, so the proposal is shown. An empty string means that the
  // user has cleared the field, and it is shown empty.
  const [typedName, setTypedName] = useState<string | null>(null);
  const [error, setError] = useState<string>();

  const model = control?.values["llm.model"];
  const proposal = isFilledText(model) ? deriveProfileNameFromModel(model) : "";
  // A proposal that is taken is dropped: if the model yields fast and fast exists, the field
  // starts empty instead of with an error the user didn't cause.
  const shownName = typedName ?? (takenNames.includes(proposal) ? "" : proposal);
  // Only the name that is checked and submitted is trimmed; the field keeps the blanks, or typing
  // one would be impossible.
  const name = shownName.trim();
  const isTaken = takenNames.includes(name);
  // Besides disabling the button this tells TypeScript that the control isn't null after the check
  // in submit.
  const canSubmit =
    control !== null && !isPending && !isTaken && isValidProfileName(name, { isRequired: true });

  // Called by the settings screen with its latest state.
  function handleControlChange(next: SettingsSaveControl) {
    setControl(next);
    // Whoever has emptied the field is free to type first; the next model names the profile again.
    setTypedName((typed) => typed || null);
  }

  // Puts together what a new profile starts with and what the user has changed. It throws if no
  // model comes out of it.
  function buildConfig({ values, view, getDirtyPayload }: SettingsSaveControl): LlmConfig {
    // Without settings there are no starting fields, and only the user's changes count.
    const all = settings ? buildNewLlmProfileFields(schema, settings, values) : {};
    // The user's changes come last in the merge and so win over the starting fields. Whichever
    // part isn't an object is left out, and with neither the result is an empty object. The base
    // is empty because there is no earlier profile to build on.
    const { llmConfig } = buildProfileLlmConfig({
      baseConfig: {},
      dirtyLlm: Object.assign({}, ...[all.llm, getDirtyPayload().llm].filter(isRecord)),
      values,
      view,
      supportsConnections,
      isCloud,
    });
    // Caught in submit, which shows the text above the buttons.
    if (!llmConfig.model) throw new Error(t(I18nKey.SETTINGS$MODEL_REQUIRED));
    return llmConfig;
  }

  function submit(event: FormEvent) {
    // Comes before the check, or the browser would send the form and reload the page even when
    // nothing may be submitted.
    event.preventDefault();
    if (!canSubmit) return;
    // Removes the message of an earlier try, so that it doesn't stay beside a new one.
    setError(undefined);
    try {
      // The parent's work isn't awaited. What is caught here is mainly a config that couldn't be
      // built; a request that fails later is the parent's to report.
      onSubmit(name, buildConfig(control));
    } catch (reason) {
      // An error with an empty message gets the general text, since an empty string would show no
      // alert at all.
      setError((reason instanceof Error && reason.message) || t(I18nKey.ERROR$GENERIC));
    }
  }

  return (
    <form noValidate onSubmit={submit} className="flex flex-col gap-6">
      <ProfileNameInput
        testId="llm-profile-name"
        value={shownName}
        onChange={setTypedName}
        isRequired
        error={isTaken && t(I18nKey.SETTINGS$LLM_PROFILE_NAME_TAKEN)}
      />
      {isLoading || !isDefaultModelReady ? (
        <LlmSettingsInputsSkeleton />
      ) : (
        <LlmSettingsScreen
          embedded
          hideSaveButton
          initialValueOverrides={initialValues}
          markInitialOverridesDirty={false}
          showProviderConnection={supportsConnections}
          onSaveControlChange={handleControlChange}
        />
      )}
      {error && <ErrorAlert>{error}</ErrorAlert>}
      <div className="flex flex-wrap justify-end gap-2">
        <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={onCancel}>
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        <BrandButton type="submit" variant="primary" isDisabled={!canSubmit}>
          {t(I18nKey.SETTINGS$ADD_LLM_PROFILE)}
        </BrandButton>
      </div>
    </form>
  );
}
