import type { ReactNode } from "react";
import type { SettingsSaveInput } from "#/api/settings-service.ts";
import type { Settings } from "#/api/settings.ts";
import type { FormValue, FormValues } from "#/utils/settings-schema/field-values.ts";
import type { MaybeSchema, SettingsView } from "#/utils/settings-schema/settings-fields.ts";
import type { DirtyFields, SettingsSource } from "#/utils/settings-schema/settings-form.ts";
import type { SettingsSaveControl } from "./settings-save-control.ts";

export type SettingsSourceEntry = {
  settingsSource: SettingsSource;
  sectionKeys: readonly string[];
  /** Fields that are not drawn. They still take part in views and saving. */
  excludeKeys?: ReadonlySet<string>;
  /** By field key, the choices that are not offered. */
  excludeChoices?: Readonly<Record<string, readonly string[]>>;
};

export type SettingsHeaderProps = {
  values: FormValues;
  isDisabled: boolean;
  view: SettingsView;
  /** Takes any key, also one that no schema has. */
  onChange: (key: string, value: FormValue) => void;
};

export type SdkSectionPageProps = {
  settingsSources: readonly SettingsSourceEntry[];
  scope?: string;
  header?: (props: SettingsHeaderProps) => ReactNode;
  extraDirty?: boolean;
  buildPayload?: (
    payload: SettingsSaveInput,
    form: { values: FormValues; dirty: DirtyFields; view: SettingsView },
  ) => SettingsSaveInput;
  onSaveSuccess?: () => void;
  getInitialView?: (settings: Settings, schema: MaybeSchema) => SettingsView;
  forceShowAdvancedView?: boolean;
  allowAllView?: boolean;
  initialValueOverrides?: FormValues;
  markInitialOverridesDirty?: boolean;
  embedded?: boolean;
  hideSaveButton?: boolean;
  suppressSuccessToast?: boolean;
  onSaveControlChange?: (control: SettingsSaveControl) => void;
  testId?: string;
};

/** A form over sections of the settings, drawn from the schema with which the backend describes them. */
export function SdkSectionPage(_props: SdkSectionPageProps) {
  return null;
}
