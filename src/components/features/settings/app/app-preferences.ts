import { DEFAULT_SETTINGS, type Settings } from "#/api/settings/settings.ts";

/** What the form saves. */
export type AppPreferences = Pick<
  Settings,
  | "language"
  | "user_consents_to_analytics"
  | "enable_sound_notifications"
  | "title_llm_profile"
  | "git_user_name"
  | "git_user_email"
>;

/**
 * The preferences before the user changes them. `profileNames` are those of the LLM profiles; without
 * them, nobody knows whether the profile for titles still exists, and it stays as it is.
 */
export function readAppPreferences(
  settings: Settings,
  profileNames: readonly string[] | undefined,
): AppPreferences {
  const { title_llm_profile: titleProfile } = settings;
  const isGone = titleProfile !== null && profileNames?.includes(titleProfile) === false;
  return {
    language: settings.language,
    user_consents_to_analytics: settings.user_consents_to_analytics,
    enable_sound_notifications: settings.enable_sound_notifications,
    title_llm_profile: isGone ? null : titleProfile,
    git_user_name: settings.git_user_name,
    git_user_email: settings.git_user_email,
  };
}

/** The fields of `preferences` that `stored` has another value for. */
export function findChanges(
  stored: AppPreferences,
  preferences: Partial<AppPreferences>,
): Partial<AppPreferences> {
  const fields = Object.keys(preferences) as (keyof AppPreferences)[];
  return Object.fromEntries(
    fields
      .filter((field) => preferences[field] !== stored[field])
      .map((field) => [field, preferences[field]]),
  );
}

/**
 * Nothing that is stored already: above all no consent that the user has not given, and nothing that
 * another window has changed since.
 */
export function buildPreferencesToSave(
  settings: Settings,
  preferences: AppPreferences,
): Partial<AppPreferences> {
  return findChanges(settings, {
    ...preferences,
    git_user_name: preferences.git_user_name.trim() || DEFAULT_SETTINGS.git_user_name,
    git_user_email: preferences.git_user_email.trim() || DEFAULT_SETTINGS.git_user_email,
  });
}
