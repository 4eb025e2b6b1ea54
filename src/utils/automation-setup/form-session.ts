import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import type { PluginSource, RepositorySource } from "#/types/automation.ts";
import { readAutomationRepositories } from "#/utils/automations/automation-preset-sources.ts";
import { compact } from "#/utils/data/compact.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import {
  type AutomationFormField,
  type AutomationFormFields,
  type AutomationKind,
  type AutomationVisibility,
  normalizeAutomationFormFields,
} from "./form-fields.ts";
import { resolvePluginList, serializePluginList } from "./plugin-list.ts";

/** Who wrote a field last, and whether the user ever has. */
export type FieldEditMetadata = {
  updatedBy: "agent" | "user";
  updatedAt: string;
  userDirty: boolean;
};
export type FieldMetadata = Partial<Record<AutomationFormField, FieldEditMetadata>>;

/** An automation that is being set up, or changed, with all that belongs to its form. */
export type AutomationFormSession = {
  prompt: string;
  kind: AutomationKind;
  plugins?: string[];
  form?: AutomationFormFields;
  /** The automation that is changed. */
  editingAutomationId?: string;
  /** Of one whose program a plugin brings: the rest of the form is then fixed. */
  existingPluginSpec?: Record<string, unknown> & { plugin?: PluginSource };
  /** The stored bundle of a script. */
  existingCustomTarballPath?: string;
  existingRepositories?: RepositorySource[];
  canUpdateRepositories?: boolean;
  /** What its trigger holds beyond the form. */
  existingEventTrigger?: Record<string, unknown>;
  existingVisibility?: AutomationVisibility;
  serverDraftId?: string;
  /** The form as it was saved last. */
  savedDraftRequestKey?: string;
  /** What a test of the draft has made. */
  materializedAutomationId?: string;
  /** The group for which it was begun. */
  factoryId?: string;
  fieldMetadata?: FieldMetadata;
  /** When the server saved what the form began with. What an agent has written before is in it. */
  savedAt?: string;
  /** What that was: not every change of a record changes its form. */
  savedContent?: string;
  /** When something was asked to be made of it, as long as nobody has answered. */
  unansweredSince?: string;
  /** How it was asked for then. */
  unansweredAs?: { name: string; trigger: unknown };
  /** The agent's calls that have been applied. */
  appliedAgentEventIds?: string[];
};

/** The automation or the saved draft that a form is about. Null for a new one. */
export const getFormSubject = (session: AutomationFormSession): string | null =>
  session.editingAutomationId ?? session.serverDraftId ?? null;

/** No change of an existing automation carries these. */
const FIXED_FIELDS: readonly AutomationFormField[] = [
  "kind",
  "pluginSource",
  "pluginRef",
  "pluginList",
  "customCode",
  "entrypoint",
  "setupScriptPath",
  "setupScript",
];
/** A plugin that brings the automation's program has decided these, too. */
const PLUGIN_SPEC_FIELDS: readonly AutomationFormField[] = [
  "prompt",
  "repository",
  "model",
  "agentProfileId",
];

export const isFieldLocked = (
  { editingAutomationId, existingPluginSpec, canUpdateRepositories }: AutomationFormSession,
  field: AutomationFormField,
): boolean =>
  editingAutomationId !== undefined &&
  (FIXED_FIELDS.includes(field) ||
    (field === "repository" && !canUpdateRepositories) ||
    (existingPluginSpec !== undefined && PLUGIN_SPEC_FIELDS.includes(field)));

export const isSavedSince = ({ savedAt }: AutomationFormSession, time: string): boolean =>
  savedAt !== undefined && parseServerTimestamp(savedAt) > parseServerTimestamp(time);

/** A draft comes back with a schedule in another form, beside which one of these alone says nothing. */
const SCHEDULE_FIELDS: readonly AutomationFormField[] = [
  "frequency",
  "time",
  "weekday",
  "scheduleDateTime",
  "customSchedule",
];

/** What the user hasn't saved stays, and what an agent has written since the form was. */
export function mergeIntoSavedSession(
  saved: AutomationFormSession,
  current: AutomationFormSession | null,
): AutomationFormSession {
  const { form = {}, fieldMetadata = {}, appliedAgentEventIds } = current ?? {};

  function isNewer(field: AutomationFormField): boolean {
    const metadata = fieldMetadata[field];
    if (!metadata || isFieldLocked(saved, field)) return false;
    const isOwn = metadata.updatedBy === "user" && metadata.userDirty;
    return !isSavedSince(isOwn && current ? current : saved, metadata.updatedAt);
  }

  const newer = (Object.keys(fieldMetadata) as AutomationFormField[]).filter(isNewer);
  const kept = SCHEDULE_FIELDS.some(isNewer) ? [...newer, ...SCHEDULE_FIELDS] : newer;
  return {
    ...saved,
    form: { ...saved.form, ...Object.fromEntries(kept.map((field) => [field, form[field]])) },
    fieldMetadata: {
      ...saved.fieldMetadata,
      ...Object.fromEntries(kept.map((field) => [field, fieldMetadata[field]])),
    },
    appliedAgentEventIds,
    unansweredSince: current?.unansweredSince,
    unansweredAs: current?.unansweredAs,
  };
}

const trimmed = (value: unknown): string | undefined =>
  (typeof value === "string" && value.trim()) || undefined;

const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((item) => typeof item === "string") : [];

function readFieldMetadata(value: unknown): FieldMetadata | undefined {
  const entries = Object.entries(isRecord(value) ? value : {}).filter(
    ([, entry]) =>
      isRecord(entry) &&
      (entry.updatedBy === "agent" || entry.updatedBy === "user") &&
      typeof entry.updatedAt === "string" &&
      typeof entry.userDirty === "boolean",
  );
  return compact(Object.fromEntries(entries) as FieldMetadata);
}

const filledList = <Item>(items: Item[]): Item[] | undefined =>
  items.length > 0 ? items : undefined;

/** As it is kept: only what is understood, with the plugins the same in all their forms. */
export function normalizeAutomationFormSession(
  value: unknown,
): AutomationFormSession & { form: AutomationFormFields } {
  const input = isRecord(value) ? value : {};
  const fields = normalizeAutomationFormFields(input.form);
  const { prompt, kind } = { ...normalizeAutomationFormFields(input), ...fields };
  if (prompt === undefined || kind === undefined) {
    return normalizeAutomationFormSession(EMPTY_AUTOMATION_FORM_SESSION);
  }
  const rows = resolvePluginList(fields, textsOf(input.plugins));
  const [first] = rows;
  const { existingVisibility, savedDraftRequestKey } = input;
  const serverDraftId = trimmed(input.serverDraftId);
  return dropUndefined({
    prompt,
    kind,
    plugins: filledList(rows.flatMap(({ source }) => trimmed(source) ?? [])),
    form: {
      ...fields,
      prompt,
      kind,
      pluginList: rows.length > 0 ? serializePluginList(rows) : "",
      pluginSource: first?.source ?? "",
      pluginRef: first?.ref ?? "",
    },
    editingAutomationId: trimmed(input.editingAutomationId),
    existingPluginSpec: isRecord(input.existingPluginSpec) ? input.existingPluginSpec : undefined,
    existingCustomTarballPath: trimmed(input.existingCustomTarballPath),
    existingRepositories: filledList(readAutomationRepositories(input.existingRepositories)),
    canUpdateRepositories: input.canUpdateRepositories === true || undefined,
    existingEventTrigger: isRecord(input.existingEventTrigger)
      ? input.existingEventTrigger
      : undefined,
    existingVisibility:
      existingVisibility === "organization" || existingVisibility === "private"
        ? existingVisibility
        : undefined,
    serverDraftId,
    savedDraftRequestKey: trimmed(savedDraftRequestKey),
    materializedAutomationId: trimmed(input.materializedAutomationId),
    factoryId: trimmed(input.factoryId),
    fieldMetadata: readFieldMetadata(input.fieldMetadata),
    savedAt: trimmed(input.savedAt),
    savedContent: trimmed(input.savedContent),
    unansweredSince: trimmed(input.unansweredSince),
    unansweredAs: isRecord(input.unansweredAs) ? input.unansweredAs : undefined,
    appliedAgentEventIds: filledList([...new Set(textsOf(input.appliedAgentEventIds))]),
  }) as AutomationFormSession & { form: AutomationFormFields };
}
