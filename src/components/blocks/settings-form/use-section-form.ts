import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { SettingsSaveInput } from "#/api/settings/settings-service.ts";
import type { Settings } from "#/api/settings/settings.ts";
import { useSaveSettings } from "#/hooks/settings/use-save-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { retrieveHttpErrorMessage } from "#/utils/errors/api-error-message.ts";
import type { FormValue, FormValues } from "#/utils/settings-schema/field-values.ts";
import type { MaybeSchema, SettingsView } from "#/utils/settings-schema/settings-fields.ts";
import type { DirtyFields, SettingsSource } from "#/utils/settings-schema/settings-form.ts";
import {
  buildDirtyPayload,
  buildSaveInput,
  type BySource,
  findDirtyFields,
  findSource,
  flatten,
  forEachSource,
  type FormSections,
  getFormStart,
  getLessDetailedView,
  getOfferedViews,
} from "./section-form.ts";
import type { SettingsSaveControl } from "./settings-save-control.ts";

export type SectionFormOptions = {
  scope?: string;
  /** Counts the form as changed although no field is: for what the header keeps itself. */
  extraDirty?: boolean;
  /** Changes what is saved. */
  buildPayload?: (
    payload: SettingsSaveInput,
    form: { values: FormValues; dirty: DirtyFields; view: SettingsView },
  ) => SettingsSaveInput;
  onSaveSuccess?: () => void;
  getInitialView?: (settings: Settings, schema: MaybeSchema) => SettingsView;
  forceShowAdvancedView?: boolean;
  allowAllView?: boolean;
  /** Laid over what is stored in the first source. */
  initialValueOverrides?: FormValues;
  /** Whether they count as changed from the start. They do unless told otherwise. */
  markInitialOverridesDirty?: boolean;
  /** The owner saves, through the save control. Such a form keeps what it began with. */
  hideSaveButton?: boolean;
  suppressSuccessToast?: boolean;
  onSaveControlChange?: (control: SettingsSaveControl) => void;
};

/** What the user has typed. All else is shown as it is stored, also when that changes meanwhile. */
export type FormEdits = BySource<FormValues>;

export const NO_EDITS: FormEdits = forEachSource(() => ({}));

const dropSame = (edits: FormValues, known: FormValues): FormValues =>
  Object.fromEntries(Object.entries(edits).filter(([key, value]) => value !== known[key]));

export function useSectionForm(
  settings: Settings,
  sections: FormSections,
  [edits, setEdits]: [FormEdits, (change: (edits: FormEdits) => FormEdits) => void],
  options: SectionFormOptions,
) {
  const { hideSaveButton = false, extraDirty = false, buildPayload, onSaveControlChange } = options;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutateAsync: saveSettings, isPending: isSaving } = useSaveSettings(options.scope);
  const [chosenView, setView] = useState<SettingsView | null>(null);
  /** A form never shows more after a save than before. */
  const [savedView, setSavedView] = useState<SettingsView>("all");

  const offeredViews = getOfferedViews(sections, options);
  const stored = getFormStart(settings, sections, offeredViews, options);
  const [first, setFirst] = useState(stored);
  const start = hideSaveButton ? first : stored;

  const view = chosenView ?? getLessDetailedView(savedView, start.view);
  const values = forEachSource((source) => ({ ...start.values[source], ...edits[source] }));
  const dirty = findDirtyFields(sections, start, values);
  const form = { values, dirty, view };
  const allValues = flatten(sections, values);
  const allDirty = flatten(sections, dirty);
  const isDirty = extraDirty || Object.keys(allDirty).length > 0;

  function changeField(source: SettingsSource, key: string, value: FormValue) {
    // A field that the user is working on must not be hidden by what arrives: a save would reset it.
    setView(view);
    setEdits((current) => ({
      ...current,
      [source]: dropSame({ ...current[source], [key]: value }, start.values[source]),
    }));
  }

  function getSavePayload() {
    // A save resets what its view hides, but not where nobody knows whether something is stored.
    const savedView = settings.is_new_user ? "all" : view;
    const payload = buildSaveInput(sections, { ...form, view: savedView });
    return buildPayload?.(payload, { values: allValues, dirty: allDirty, view }) ?? payload;
  }

  async function save() {
    const showError = (message: string) => displayErrorToast(message || t(I18nKey.ERROR$GENERIC));
    let payload: SettingsSaveInput;
    try {
      payload = getSavePayload();
    } catch (error) {
      return showError(error instanceof Error ? error.message : "");
    }
    if (Object.keys(payload).length === 0) return;
    try {
      await saveSettings(payload);
    } catch (error) {
      return showError(retrieveHttpErrorMessage(error));
    }
    if (!options.suppressSuccessToast) displaySuccessToast(t(I18nKey.SETTINGS$SAVED_WARNING));
    if (hideSaveButton) setFirst({ view, values, changedKeys: [] });
    else {
      setSavedView(view);
      setView(null);
    }
    // What was typed since stays.
    setEdits((current) => forEachSource((source) => dropSame(current[source], values[source])));
    options.onSaveSuccess?.();
  }

  const actions = {
    save: () => void save(),
    getSavePayload,
    getDirtyPayload: () => buildDirtyPayload(sections, form),
  };
  const latestActions = useRef(actions);
  const [stableActions] = useState(() => ({
    save: () => latestActions.current.save(),
    getSavePayload: () => latestActions.current.getSavePayload(),
    getDirtyPayload: () => latestActions.current.getDirtyPayload(),
  }));
  useEffect(() => {
    latestActions.current = actions;
  });

  const control = { isSaving, isDirty, values: allValues, view };
  const latestReport = useRef("");
  useEffect(() => {
    // The values are new objects with every rendering, also with the one that the owner's answer causes.
    if (!onSaveControlChange) return;
    const report = JSON.stringify(control);
    if (report === latestReport.current) return;
    latestReport.current = report;
    onSaveControlChange({ ...stableActions, ...control });
  });

  return {
    ...control,
    offeredViews,
    setView,
    /** What decides on the fields of an entry: its own source comes first. */
    getValues: (source: SettingsSource) => ({ ...allValues, ...values[source] }),
    changeField,
    /** For keys that the form may not know. */
    changeAny: (key: string, value: FormValue) => {
      const source = findSource(sections, key);
      if (source) changeField(source, key, value);
    },
    save: actions.save,
  };
}
