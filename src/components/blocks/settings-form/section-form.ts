import type { SettingsSchema } from "@velquin/agent-server-client";
import type { SettingsSaveInput } from "#/api/settings/settings-service.ts";
import type { Settings } from "#/api/settings/settings.ts";
import {
  type FormValue,
  type FormValues,
  normalizeComparableValue,
} from "#/utils/settings-schema/field-values.ts";
import {
  getSchemaFields,
  hasAdvancedSettings,
  hasCriticalSettings,
  hasMinorSettings,
  isValidSettingsSchema,
  type MaybeSchema,
  type SettingsView,
} from "#/utils/settings-schema/settings-fields.ts";
import {
  buildInitialSettingsFormValues,
  buildSdkSettingsPayload,
  buildSdkSettingsPayloadForView,
  type DirtyFields,
  inferInitialView,
  type SettingsSource,
} from "#/utils/settings-schema/settings-form.ts";

export type SettingsSourceEntry = {
  settingsSource: SettingsSource;
  sectionKeys: readonly string[];
  /** Fields that are not drawn. They still take part in views and saving. */
  excludeKeys?: ReadonlySet<string>;
  /** By field key, the choices that are not offered. */
  excludeChoices?: Readonly<Record<string, readonly string[]>>;
  /** A save resets the fields that its view hides, unless they are too weighty to change unseen. */
  keepsHiddenFields?: boolean;
};

export type BySource<Value> = Record<SettingsSource, Value>;

export const forEachSource = <Value>(build: (source: SettingsSource) => Value) => ({
  agent_settings: build("agent_settings"),
  conversation_settings: build("conversation_settings"),
});

const PAYLOAD_DIFF_KEY = {
  agent_settings: "agent_settings_diff",
  conversation_settings: "conversation_settings_diff",
} as const;

/** The part of a source's schema that an entry of the form owns. */
function pickSections(
  schema: SettingsSchema,
  { sectionKeys, excludeChoices = {} }: SettingsSourceEntry,
): SettingsSchema {
  const isOwn = ({ key }: { key: string }, index: number) =>
    sectionKeys.includes(key) &&
    schema.sections.findIndex((section) => section.key === key) === index;
  return {
    ...schema,
    sections: schema.sections.filter(isOwn).map((section) => ({
      ...section,
      fields: section.fields.map((field) => {
        const excluded = excludeChoices[field.key];
        if (!excluded) return field;
        const isOffered = ({ value }: { value: unknown }) => !excluded.includes(String(value));
        return { ...field, choices: field.choices.filter(isOffered) };
      }),
    })),
  };
}

/** The sections of a form with what they need of the schemas. */
export type FormSections = {
  entries: (SettingsSourceEntry & { schema: SettingsSchema })[];
  /** All sections of a source together, since they are saved together. */
  schemas: BySource<SettingsSchema>;
};

/** Null when one of the schemas is of no use, or none has a section for the form. */
export function resolveFormSections(
  settingsSources: readonly SettingsSourceEntry[],
  schemas: BySource<MaybeSchema>,
): FormSections | null {
  const entries = settingsSources.flatMap((entry) => {
    const schema = schemas[entry.settingsSource];
    return isValidSettingsSchema(schema) ? [{ ...entry, schema: pickSections(schema, entry) }] : [];
  });
  const isComplete = entries.length === settingsSources.length;
  if (!isComplete || !entries.some(({ schema }) => schema.sections.length > 0)) return null;
  return {
    entries,
    schemas: forEachSource((source) => ({
      model_name: source,
      sections: entries
        .filter(({ settingsSource }) => settingsSource === source)
        .flatMap(({ schema }) => schema.sections),
    })),
  };
}

export type OfferedViews = Record<SettingsView, boolean>;

export function getOfferedViews(
  { schemas }: FormSections,
  { forceShowAdvancedView = false, allowAllView = true },
): OfferedViews {
  const all = Object.values(schemas);
  return {
    basic: all.some(hasCriticalSettings),
    advanced: forceShowAdvancedView || all.some(hasAdvancedSettings),
    all: allowAllView && all.some(hasMinorSettings),
  };
}

/** What to show in place of a view that isn't offered, the best first. */
const VIEW_ALTERNATIVES: Record<SettingsView, SettingsView[]> = {
  basic: ["basic", "advanced", "all"],
  advanced: ["advanced", "all", "basic"],
  all: ["all", "advanced", "basic"],
};

const normalizeView = (wanted: SettingsView, offered: OfferedViews): SettingsView =>
  VIEW_ALTERNATIVES[wanted].find((view) => offered[view]) ?? "basic";

const FROM_MOST_DETAILED = ["all", "advanced", "basic"] as const;

export const getLessDetailedView = (...views: SettingsView[]): SettingsView =>
  FROM_MOST_DETAILED.findLast((view) => views.includes(view)) ?? "basic";

/** What a form shows before the user has changed anything. */
export type FormStart = {
  view: SettingsView;
  values: BySource<FormValues>;
  /** Count as changed from the start, whatever they hold. */
  changedKeys: readonly string[];
};

type StartOptions = {
  initialValueOverrides?: FormValues;
  markInitialOverridesDirty?: boolean;
  getInitialView?: (settings: Settings, schema: MaybeSchema) => SettingsView;
};

export function getFormStart(
  settings: Settings,
  { entries, schemas }: FormSections,
  offered: OfferedViews,
  { initialValueOverrides, markInitialOverridesDirty = true, getInitialView }: StartOptions,
): FormStart {
  const views = entries.map(({ schema, settingsSource }) =>
    getInitialView
      ? getInitialView(settings, schema)
      : inferInitialView(settings, schema, settingsSource),
  );
  return {
    view: normalizeView(
      FROM_MOST_DETAILED.find((view) => views.includes(view)) ?? "basic",
      offered,
    ),
    values: forEachSource((source) => ({
      ...buildInitialSettingsFormValues(settings, schemas[source], source),
      ...(source === entries[0]?.settingsSource && initialValueOverrides),
    })),
    changedKeys: markInitialOverridesDirty ? Object.keys(initialValueOverrides ?? {}) : [],
  };
}

/** Where a key belongs that a screen of its own sets. */
export function findSource({ entries }: FormSections, key: string): SettingsSource | undefined {
  const owner = entries.find(({ schema }) =>
    getSchemaFields(schema).some((field) => field.key === key),
  );
  return (owner ?? entries[0])?.settingsSource;
}

/** What differs from the start, also in the way in which it would be stored. */
export function findDirtyFields(
  { entries, schemas }: FormSections,
  start: FormStart,
  values: BySource<FormValues>,
): BySource<DirtyFields> {
  return forEachSource((source) => {
    const fields = new Map(getSchemaFields(schemas[source]).map((field) => [field.key, field]));
    const isFirst = source === entries[0]?.settingsSource;
    const isDirty = ([key, value]: [string, FormValue]) => {
      const before = start.values[source][key];
      const field = fields.get(key);
      if (isFirst && start.changedKeys.includes(key)) return true;
      if (value === before || !field) return value !== before;
      return normalizeComparableValue(field, value) !== normalizeComparableValue(field, before);
    };
    const dirty = Object.entries(values[source]).filter(isDirty);
    return Object.fromEntries(dirty.map(([key]) => [key, true]));
  });
}

/** All values of a form by their keys, whichever source they belong to. */
export const flatten = <Value>(
  { entries }: FormSections,
  bySource: BySource<Record<string, Value>>,
) =>
  Object.assign({}, ...entries.map((entry) => bySource[entry.settingsSource])) as Record<
    string,
    Value
  >;

type FormState = {
  values: BySource<FormValues>;
  dirty: BySource<DirtyFields>;
  view: SettingsView;
};

/** What a save sends. Throws what the user got wrong. */
export function buildSaveInput(
  { entries, schemas }: FormSections,
  { values, dirty, view }: FormState,
): SettingsSaveInput {
  const diffs = forEachSource((source) => {
    const keepsHiddenFields = entries.some(
      (entry) => entry.settingsSource === source && entry.keepsHiddenFields,
    );
    const savedView = keepsHiddenFields ? "all" : view;
    return buildSdkSettingsPayloadForView(
      schemas[source],
      values[source],
      dirty[source],
      savedView,
    );
  });
  const filled = Object.entries(diffs).filter(([, diff]) => Object.keys(diff).length > 0);
  return Object.fromEntries(
    filled.map(([source, diff]) => [PAYLOAD_DIFF_KEY[source as SettingsSource], diff]),
  );
}

/** Only the changed fields, of all sources together. Throws what the user got wrong. */
export function buildDirtyPayload(
  { schemas }: FormSections,
  { values, dirty }: FormState,
): Record<string, unknown> {
  const changes = forEachSource((source) =>
    buildSdkSettingsPayload(schemas[source], values[source], dirty[source]),
  );
  return { ...changes.agent_settings, ...changes.conversation_settings };
}
