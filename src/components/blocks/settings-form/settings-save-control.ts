import type { FormValues } from "#/utils/settings-schema/field-values.ts";
import type { SettingsView } from "#/utils/settings-schema/settings-fields.ts";

/** What a settings form gives to a screen that saves in its place. */
export type SettingsSaveControl = {
  /** Does what the form's own button would do. Acts on the latest state, as do the other two. */
  save: () => void;
  isSaving: boolean;
  isDirty: boolean;
  values: FormValues;
  view: SettingsView;
  /** What `save` would send. Throws what the user got wrong. */
  getSavePayload: () => Record<string, unknown>;
  /** Only the changed fields, nested as they are stored. Throws in the same way. */
  getDirtyPayload: () => Record<string, unknown>;
};
