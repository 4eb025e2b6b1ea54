/*
 * Checks which fields a save sends, by running stored settings and a user's edits through the same
 * two functions as the form.
 */
import { expect, test } from "vitest";
import { DEFAULT_SETTINGS, type Settings } from "#/api/settings/settings.ts";
import {
  type AppPreferences,
  buildPreferencesToSave,
  readAppPreferences,
} from "./app-preferences.ts";

/**
 * The stored title profile `fast` exists in some of the lists below and is missing from
 * `["slow"]`.
 */
const settings: Settings = {
  ...DEFAULT_SETTINGS,
  language: null,
  title_llm_profile: "fast",
  git_user_name: "Ada",
};

type Edits = Partial<AppPreferences>;

// Undefined profiles stand for a list that isn't known, which differs from a list without the
// profile.
test.each<[what: string, profiles: string[] | undefined, edits: Edits, saved: Edits]>([
  ["only what has changed", ["fast"], { language: "de" }, { language: "de" }],
  [
    "no profile for titles that is gone",
    ["slow"],
    { enable_sound_notifications: true },
    { enable_sound_notifications: true, title_llm_profile: null },
  ],
  ["the profile as it is while nobody knows the others", undefined, {}, {}],
  [
    "the default name in place of none",
    ["fast"],
    { git_user_name: " " },
    { git_user_name: DEFAULT_SETTINGS.git_user_name },
  ],
])("saves %s", (_, profiles, edits, saved) => {
  // Edits lie over what was read, as in the form.
  const preferences = { ...readAppPreferences(settings, profiles), ...edits };
  expect(buildPreferencesToSave(settings, preferences)).toEqual(saved);
});
