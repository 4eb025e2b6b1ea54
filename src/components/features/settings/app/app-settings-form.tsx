/*
 * Shows the app's preferences as a form and saves those that differ from the stored settings. What
 * is displayed is the stored preferences with the user's `edits` laid over them; the edits belong
 * to the parent and come back through `setEdits`. A successful save passes a changed consent on to
 * telemetry and empties the edits, while a failed one keeps them. The colour theme takes effect at
 * once and has no part in the edits or the save.
 */
import type { FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import type { Settings } from "#/api/settings/settings.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { useSaveSettings } from "#/hooks/settings/use-save-settings.ts";
import { useColorTheme } from "#/hooks/page/use-color-theme.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { AvailableLanguages, VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { setTelemetryConsent } from "#/services/telemetry/telemetry.ts";
import { selectColorTheme } from "#/themes/color-theme/color-theme-runtime.ts";
import { COLOR_THEME_OPTIONS, type ColorThemeKey } from "#/themes/color-theme/color-themes.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { retrieveHttpErrorMessage } from "#/utils/errors/api-error-message.ts";
import {
  type AppPreferences,
  buildPreferencesToSave,
  findChanges,
  readAppPreferences,
} from "./app-preferences.ts";
import {
  GettingStartedChecklistSwitch,
  RecommendedAutomationsSwitch,
} from "./newcomer-switches.tsx";
import { SettingsSection } from "./settings-section.tsx";
import { TitleProfileChoice } from "./title-profile-choice.tsx";
import { VoiceInputSettings } from "./voice-input-settings.tsx";

/**
 * The dropdown identifies its items by `key`, which is the language code that `edit` later
 * receives.
 */
const LANGUAGE_ITEMS = AvailableLanguages.map(({ value, label }) => ({ key: value, label }));

type AppSettingsFormProps = {
  settings: Settings;
  /** Lie over the settings, so that newer ones take none of them away. */
  edits: Partial<AppPreferences>;
  /**
   * Replaces the edits as a whole, so callers have to pass on the earlier ones too.
   */
  setEdits: (edits: Partial<AppPreferences>) => void;
};

export function AppSettingsForm({ settings, edits, setEdits }: AppSettingsFormProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // On a cloud the analytics switch is shown as on and can't be changed. Elsewhere it also appears
  // on while the user hasn't decided, but that null is not an edit, so no consent is saved for it.
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const colorTheme = useColorTheme();
  const profileList = useLlmProfiles();
  const { mutateAsync: saveSettings, isPending: isSaving } = useSaveSettings();

  // An earlier list may lack the profile that is stored now.
  const profiles = profileList.isError ? undefined : profileList.data?.profiles;
  // With undefined in place of the names, while the list is loading or has failed, the stored
  // title profile is kept. An empty list would make it look deleted.
  const stored = readAppPreferences(
    settings,
    profiles?.map(({ name }) => name),
  );
  // Compares values instead of looking for edits, so typing a name and then restoring it disables
  // the button again. A title profile that is gone is null in `stored` already, so it alone
  // doesn't enable the button either.
  const isChanged = Object.keys(findChanges(stored, edits)).length > 0;
  // The order matters: a field in `edits` wins over the stored one, including an edited value of
  // null or an empty string.
  const shown = { ...stored, ...edits };
  // Merges one field into the earlier edits. After `{ language: "de" }`, a new name gives `{
  // language: "de", git_user_name: "Ada" }`.
  const edit = (edited: Partial<AppPreferences>) => setEdits({ ...edits, ...edited });

  // Handles a failed save itself, which is why the form can call it without waiting for the
  // promise.
  async function save(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // A second submission while the first is under way would send the same changes twice.
    if (isSaving) return;
    // Compares with `settings`, not with `stored`, so the null for a vanished title profile is
    // saved along with the next change. Blank Git fields become the defaults here, not while the
    // user types.
    const changes = buildPreferencesToSave(settings, shown);
    try {
      await saveSettings(changes);
    } catch (error) {
      // Leaves before the edits are emptied, so the user can try again without typing anew.
      return displayErrorToast(retrieveHttpErrorMessage(error));
    }
    // Undefined unless the consent differs from the stored one. The check for a boolean also keeps
    // null from being taken for a refusal.
    const consent = changes.user_consents_to_analytics;
    // Comes after the save, so a choice that the backend has refused doesn't change telemetry. The
    // result isn't waited for, and the success message doesn't depend on it.
    if (typeof consent === "boolean") void setTelemetryConsent(consent ? "granted" : "denied");
    displaySuccessToast(t(I18nKey.SETTINGS$SAVED));
    // From here on the form shows the settings alone, and the button is disabled until the next
    // edit.
    setEdits({});
  }

  // The fieldset disables the native controls inside it during a save, so no edit can be made
  // there that `setEdits({})` would then throw away.
  return (
    <form data-testid="app-settings-screen" onSubmit={(event) => void save(event)}>
      <fieldset disabled={isSaving} className="flex min-w-0 flex-col gap-6">
        <SettingsDropdownInput
          testId="language-input"
          label={t(I18nKey.SETTINGS$LANGUAGE)}
          items={LANGUAGE_ITEMS}
          isClearable={false}
          // Until the user chooses one, the page speaks the browser's.
          selectedKey={shown.language ?? i18n.resolvedLanguage}
          // Null while the field is empty, which it doesn't stay.
          onSelectionChange={(language) => language && edit({ language })}
        />
        <SettingsDropdownInput
          testId="color-theme-input"
          label={t(I18nKey.SETTINGS$COLOR_THEME)}
          items={COLOR_THEME_OPTIONS}
          isClearable={false}
          selectedKey={colorTheme}
          onSelectionChange={(key) => key && selectColorTheme(key as ColorThemeKey)}
        />
        <SettingsSwitch
          testId="enable-analytics-switch"
          isToggled={isCloud || (shown.user_consents_to_analytics ?? true)}
          isDisabled={isCloud}
          onToggle={(isOn) => edit({ user_consents_to_analytics: isOn })}
        >
          {t(I18nKey.ANALYTICS$SEND_ANONYMOUS_DATA)}
        </SettingsSwitch>
        <SettingsSwitch
          testId="enable-sound-notifications-switch"
          isToggled={shown.enable_sound_notifications}
          onToggle={(isOn) => edit({ enable_sound_notifications: isOn })}
        >
          {t(I18nKey.SETTINGS$SOUND_NOTIFICATIONS)}
        </SettingsSwitch>
        {getLockedCloudHost() === null && <GettingStartedChecklistSwitch />}
        <RecommendedAutomationsSwitch />
        <TitleProfileChoice
          profiles={profiles}
          isLoading={profileList.isLoading}
          chosen={shown.title_llm_profile}
          onChange={(profile) => edit({ title_llm_profile: profile })}
        />
        <VoiceInputSettings />
        <SettingsSection
          title={t(I18nKey.SETTINGS$GIT_SETTINGS)}
          description={t(I18nKey.SETTINGS$GIT_SETTINGS_DESCRIPTION)}
        >
          <SettingsInput
            testId="git-user-name-input"
            label={t(I18nKey.SETTINGS$GIT_USERNAME)}
            placeholder={t(I18nKey.SETTINGS$GIT_USERNAME_PLACEHOLDER)}
            value={shown.git_user_name}
            onChange={(name) => edit({ git_user_name: name })}
          />
          <SettingsInput
            testId="git-user-email-input"
            type="email"
            label={t(I18nKey.SETTINGS$GIT_EMAIL)}
            placeholder={t(I18nKey.SETTINGS$GIT_EMAIL_PLACEHOLDER)}
            value={shown.git_user_email}
            onChange={(email) => edit({ git_user_email: email })}
          />
        </SettingsSection>
        <BrandButton
          testId="submit-button"
          type="submit"
          variant="primary"
          isDisabled={isSaving || !isChanged}
        >
          {t(isSaving ? I18nKey.SETTINGS$SAVING : I18nKey.SETTINGS$SAVE_CHANGES)}
        </BrandButton>
      </fieldset>
    </form>
  );
}
