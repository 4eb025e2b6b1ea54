import { DEFAULT_SETTINGS, type Settings } from "#/api/settings.ts";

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
 * What the form shows of the settings. `profileNames` are those of the LLM profiles; without them,
 * nobody knows whether the profile for titles still exists, and it stays as it is.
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

/** What the user has changed, without what is back at its stored value. */
export function findChanges(
  stored: AppPreferences,
  edits: Partial<AppPreferences>,
): Partial<AppPreferences> {
  return Object.fromEntries(
    Object.entries(edits).filter(
      ([field, value]) => value !== stored[field as keyof typeof stored],
    ),
  );
}

/**
 * The consent is the user's answer to a question: only a new answer may be sent, never one that the
 * form happens to show.
 */
export function buildPreferencesToSave(
  stored: AppPreferences,
  changes: Partial<AppPreferences>,
): Partial<AppPreferences> {
  const { user_consents_to_analytics: _, ...others } = stored;
  const { git_user_name, git_user_email, ...preferences } = { ...others, ...changes };
  return {
    ...preferences,
    git_user_name: git_user_name.trim() || DEFAULT_SETTINGS.git_user_name,
    git_user_email: git_user_email.trim() || DEFAULT_SETTINGS.git_user_email,
  };
}
