/*
 * Shows the settings form for a language model as a step with its own buttons, and stores the
 * answer in one of two ways. In a cloud the form saves itself through the control it hands up, and
 * its success callback leads to the next step. On an agent server the form starts from a seed that
 * is read once, and Next passes that seed and the control to `store`, which tries the model, saves
 * a profile where needed, activates it and points the agent at it. Unless `store` returns true,
 * the user stays here.
 */
import { useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { LlmSettingsScreen } from "#/components/blocks/llm/llm-settings-screen.tsx";
import { LlmSettingsInputsSkeleton } from "#/components/blocks/settings-form/llm-settings-inputs-skeleton.tsx";
import type { SettingsSaveControl } from "#/components/blocks/settings-form/settings-save-control.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { activateLlmProfile } from "#/hooks/llm-profiles/activate-llm-profile.ts";
import { assertLlmAnswers } from "#/hooks/llm-profiles/assert-llm-answers.ts";
import { refreshAfterLlmProfileChange } from "#/hooks/llm-profiles/refresh-after-llm-profile-change.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useDefaultModel, useDefaultModelReady } from "#/stores/free-models-store.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { buildProfileLlmConfig } from "#/utils/profiles/llm-profile-form.ts";
import { formatModelDisplayName } from "#/utils/profiles/model-id.ts";
import { deriveProfileNameFromModel } from "#/utils/profiles/profile-name.ts";
import { hasConfiguredLlm } from "./has-configured-llm.ts";
import { OnboardingStep } from "./onboarding-step.tsx";
import { useApplyOnboardingAgentProfile } from "./use-apply-onboarding-agent-profile.ts";
import {
  type OnboardingProfileSeed,
  useOnboardingProfileSeed,
} from "./use-onboarding-profile-seed.ts";

type SetupLlmStepProps = { onBack: () => void; onNext: () => void };

/** Where the platform's own agent gets its language model. */
export function SetupLlmStep(props: SetupLlmStepProps) {
  // What was read or typed for one backend is of no use to another.
  return <LlmForm key={getBackendScopeKey(useActiveBackend())} {...props} />;
}

function LlmForm({ onBack, onNext }: SetupLlmStepProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The Next button sits among the step's actions, outside the form element. This id ties the two,
  // so that the button submits the form.
  const formId = useId();
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const { data: settings } = useSettings();
  const defaultModel = useDefaultModel() ?? DEFAULT_SETTINGS.llm_model;
  const isDefaultModelReady = useDefaultModelReady();
  // In a cloud nothing is read here and the seed stays null, so the checks below must not wait for
  // it there.
  const { seed, isError, retry } = useOnboardingProfileSeed(!isCloud);
  // Null until the form reports its control, through which this step sees whether it is dirty or
  // saving.
  const [control, setControl] = useState<SettingsSaveControl | null>(null);
  const { phase, store } = useStoreLlm();

  const isCurrentShown = isCloud ? hasConfiguredLlm(settings) : Boolean(seed?.profileName);
  // The form doesn't follow a later seed, so it is mounted only once its starting values are
  // known.
  const isReady = isDefaultModelReady && (isCloud ? settings !== undefined : seed !== null);
  const isBusy = phase !== "idle" || control?.isSaving === true;
  // `store` reads the form through its control, so an agent server can't go on without one.
  const canGoOn = isReady && !isBusy && (isCloud || control !== null);

  async function goOn(): Promise<void> {
    // `onNext` isn't called here but by the form, through `onSaveSuccess`, so the step changes
    // only after the save. A form without changes has nothing to save and falls through to
    // `onNext` below.
    if (isCloud && control?.isDirty) return control.save();
    // When this is false, `store` has already shown the toast, and the user stays with what was
    // typed.
    if (!isCloud && control && seed && !(await store(control, seed))) return;
    onNext();
  }

  function handleSubmit(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (canGoOn) void goOn();
  }

  const newSubtitleKey =
    defaultModel === DEFAULT_SETTINGS.llm_model
      ? I18nKey.ONBOARDING$LLM_SUBTITLE
      : I18nKey.ONBOARDING$LLM_SUBTITLE_OTHER_MODEL;
  // A model that is already set up gets a text of its own. Otherwise the text depends on whether
  // the default model is still the one from the default settings.
  const subtitleKey = isCurrentShown
    ? I18nKey.ONBOARDING$LLM_SUBTITLE_CURRENT_PROFILE
    : newSubtitleKey;
  // The phase changes only in `store`, so in a cloud the label stays the idle one even while the
  // form is saving.
  const nextLabel = {
    idle: I18nKey.ONBOARDING$NEXT,
    validating: I18nKey.STATUS$VALIDATING,
    saving: I18nKey.STATUS$SAVING,
  }[phase];
  return (
    <OnboardingStep
      testId="onboarding-step-setup-llm"
      title={t(I18nKey.ONBOARDING$LLM_TITLE)}
      subtitle={t(subtitleKey, { model: formatModelDisplayName(defaultModel) })}
      actions={
        <>
          <BrandButton
            testId="onboarding-llm-back"
            type="button"
            variant="secondary"
            isDisabled={isBusy}
            onClick={onBack}
          >
            {t(I18nKey.ONBOARDING$BACK)}
          </BrandButton>
          <BrandButton
            testId="onboarding-llm-next"
            type="submit"
            form={formId}
            variant="primary"
            isDisabled={!canGoOn}
            aria-busy={isBusy}
          >
            {t(nextLabel)}
          </BrandButton>
        </>
      }
    >
      <form id={formId} noValidate onSubmit={handleSubmit}>
        {isError ? (
          <div role="alert" className="flex flex-col items-start gap-4 text-sm">
            <p>{t(I18nKey.ERROR$FAILED_TO_LOAD_PROFILE_TRY_AGAIN)}</p>
            <BrandButton
              testId="onboarding-llm-load-retry"
              type="button"
              variant="secondary"
              onClick={retry}
            >
              {t(I18nKey.AUTOMATIONS$ERROR_RETRY)}
            </BrandButton>
          </div>
        ) : isReady ? (
          <LlmSettingsScreen
            embedded
            hideSaveButton
            suppressSuccessToast
            showProviderConnection={!isCloud}
            isKeyStored={
              isCloud ? settings?.llm_api_key_set : isFilledText(seed?.baseConfig.api_key)
            }
            // Without any, the form shows what the settings say.
            initialValueOverrides={
              isCurrentShown
                ? seed?.initialValues
                : { ...seed?.initialValues, "llm.model": defaultModel }
            }
            markInitialOverridesDirty={isCloud}
            onSaveSuccess={onNext}
            onSaveControlChange={setControl}
          />
        ) : (
          <LlmSettingsInputsSkeleton />
        )}
      </form>
    </OnboardingStep>
  );
}

/** Gives the agent of an agent server the language model of the form, once that has answered. */
function useStoreLlm() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  // Trying, saving and activating all use the backend of the render in which `store` was called,
  // even if another one becomes active meanwhile.
  const environment = useActiveBackend();
  const applyAgentProfile = useApplyOnboardingAgentProfile();
  const [phase, setPhase] = useState<"idle" | "validating" | "saving">("idle");

  /** False after a failure, of which the user has been told. */
  async function store(
    { isDirty, getDirtyPayload, values, view }: SettingsSaveControl,
    { profileName, baseConfig }: OnboardingProfileSeed,
  ): Promise<boolean> {
    try {
      // `llm` is missing when none of its fields were changed. The config is then built from the
      // base config with an empty set of changes.
      const { llm } = getDirtyPayload();
      const { llmConfig, connectionId } = buildProfileLlmConfig({
        baseConfig,
        dirtyLlm: isRecord(llm) ? llm : {},
        values,
        view,
        supportsConnections: true,
        isCloud: false,
      });
      // Thrown before the phase changes, and shown by the catch below like any other failure.
      if (!llmConfig.model) throw new Error(t(I18nKey.SETTINGS$MODEL_REQUIRED));
      // An untouched profile is used as it is: with a seed named "home" and no edits, "home" is
      // activated and nothing is saved. After an edit, or without a stored profile, the name comes
      // from the model instead.
      const isStored = profileName !== null && !isDirty;
      const name = isStored ? profileName : deriveProfileNameFromModel(llmConfig.model);

      setPhase("validating");
      // A connection's key is the backend's, which alone could try it.
      if (!connectionId) await assertLlmAnswers(environment, name, llmConfig);
      // Saving waits for the trial, so a model that fails it leaves no profile behind.
      setPhase("saving");
      if (!isStored) {
        const request = { llm: llmConfig, include_secrets: true };
        await connect(environment, ProfilesService).saveProfile(name, request);
      }
      // By now the profile exists under this name, either from the save above or from before.
      // Activating it earlier could name a profile that the server doesn't have.
      await activateLlmProfile(queryClient, name, environment);
      // `applyAgentProfile` catches its own errors, so a failure there still lets the user go on,
      // while a rejected refresh ends in the catch below.
      await Promise.all([
        refreshAfterLlmProfileChange(queryClient),
        applyAgentProfile({ agent_kind: "velquin", llm_profile_ref: name }),
      ]);
      return true;
    } catch (error) {
      displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
      return false;
    } finally {
      // Runs after a failure too, or both buttons would stay disabled.
      setPhase("idle");
    }
  }
  return { phase, store };
}
