/*
 * Turns the answers of a setup form into the request that creates an automation, and traces parts
 * of that request back to form fields. deriveSetupDraft builds the trigger and the name first,
 * then adds the body of a bundle, an upload, or a prompt with or without plugins, filling the
 * entry's templates from the answers and the entry itself. mapDraftPathsToFormFields runs the same
 * derivation with placeholders for answers and looks where they come out, so a change to the
 * derivation carries over to the mapping.
 */
import { i18n } from "#/i18n/index.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { DRAFT_TARBALL_PLACEHOLDER_PATH } from "#/utils/automation-setup/request-bodies.ts";
import { expandTemplateText, expandTemplateValue } from "#/utils/automations/expand-template.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import {
  actionKinds,
  getSetupFields,
  getSetupTriggerKinds,
  getTriggerFields,
  isBundleEntry,
  type MaybeActionKind,
  selectedActionKind,
  type SetupFormValue,
  type SetupFormValues,
  toFormValueList,
  toFormValueString,
} from "./setup-form.ts";
import type { SetupBlock, SetupManifestEntry, SetupTriggerKind } from "./setup-manifest.ts";

/**
 * Trigger fields with these names are copied into the trigger; others can still be used by the
 * entry's templates.
 */
const TRIGGER_FIELD_KEYS = { cron: ["schedule", "timezone"], event: ["source", "on"] };

type DerivedDraft = Record<string, unknown>;

export type DraftOptions = {
  /**
   * When it is left out, a placeholder path is used. An empty string instead makes an upload take
   * the path from its entry's template.
   */
  tarballPath?: string;
  /**
   * A kind that the entry doesn't offer counts as none given.
   */
  triggerKind?: SetupTriggerKind | null;
  actionKind?: MaybeActionKind;
  /** The git hosts that the deployment can clone from; absent when it doesn't say. */
  repoProviders?: readonly string[];
};

/**
 * False and 0 count as answers.
 */
const isPresent = (value: unknown): boolean => value != null && value !== "";

const findRepoPicker = (setup: SetupBlock, actionKind: MaybeActionKind) =>
  Object.entries(getSetupFields(setup, null, actionKind)).find(
    ([, { type }]) => type === "repo-picker",
  );

function getChosenRepositories(
  setup: SetupBlock,
  values: SetupFormValues,
  actionKind: MaybeActionKind,
): string[] {
  const [name] = findRepoPicker(setup, actionKind) ?? [];
  return name === undefined ? [] : toFormValueList(values[name]);
}

function buildAutomationName(
  { name, setup }: SetupManifestEntry,
  values: SetupFormValues,
  actionKind: MaybeActionKind,
): string {
  const fields = getSetupFields(setup, null, actionKind);
  // An answered name field takes precedence over the name made up from the repositories below.
  if (Object.hasOwn(fields, "name") && "name" in values) {
    return toFormValueString(values.name).trim();
  }
  // For an entry named Triage, the one repository a/b gives "Triage - a/b". With two, the total
  // passed on is 2, as the first is counted in.
  const [repository, ...others] = getChosenRepositories(setup, values, actionKind);
  if (!repository) return name;
  if (others.length === 0) return `${name} - ${repository}`;
  return `${name} - ${i18n.t(I18nKey.SETUP$REPOSITORY_COUNT, { total: others.length + 1 })}`;
}

/** A quote in an answer would end the text in which it stands, and start the automation by other events. */
const escapeLiteral = (text: string) => text.replace(/[\\']/g, "\\$&");

/**
 * A list becomes a complete list literal with brackets and quotes. A single text is escaped but
 * gets no quotes, because the filter's template writes them around it.
 */
const toFilterValue = (value: SetupFormValue): unknown =>
  Array.isArray(value)
    ? `[${value.map((item) => `'${escapeLiteral(item)}'`).join(", ")}]`
    : typeof value === "string"
      ? escapeLiteral(value)
      : value;

function buildSetupTrigger(
  entry: SetupManifestEntry,
  values: SetupFormValues,
  { triggerKind, actionKind }: DraftOptions,
): DerivedDraft | null {
  const { setup } = entry;
  const kinds = getSetupTriggerKinds(setup);
  // A sole kind is taken without being asked for; with several and no valid choice, the draft gets
  // no trigger.
  const kind =
    kinds.find((known) => known === triggerKind) ?? (kinds.length === 1 ? kinds[0] : null);
  if (!kind) return null;
  const copied = Object.keys(getTriggerFields(setup, kind))
    .filter((name) => TRIGGER_FIELD_KEYS[kind].includes(name) && isPresent(values[name]))
    .map((name) => [name, toFormValueString(values[name])] as const);
  const trigger: DerivedDraft = { type: kind, ...Object.fromEntries(copied) };
  if (kind === "cron") return trigger;

  // Unanswered fields were left out of the copy, so a missing source is undefined here, not empty,
  // and the picker's provider can take its place.
  trigger.source ??= findRepoPicker(setup, actionKind)?.[1].provider ?? "";
  // These escaped values serve the filter alone; prompts are filled with the answers as typed.
  const form = Object.fromEntries(
    Object.entries(values).map(([name, value]) => [name, toFilterValue(value)]),
  );
  const filter = setup.filter && expandTemplateText(setup.filter, { form, automation: entry });
  return filter ? { ...trigger, filter } : trigger;
}

function buildRunOptions(
  setup: SetupBlock,
  values: SetupFormValues,
  actionKind: MaybeActionKind,
  isBundle: boolean,
): DerivedDraft {
  const fields = getSetupFields(setup, null, actionKind);
  // An agent profile brings its own model.
  const names = [isBundle && values.agent_profile_id ? "agent_profile_id" : "model", "timeout"];
  return Object.fromEntries(
    names.flatMap((name) => {
      // An empty answer has to be skipped before the conversion, as Number("") is 0 and would be
      // sent as a real timeout. In a number field "24" goes out as 24.
      const text = toFormValueString(values[name]);
      if (text === "") return [];
      return [[name, fields[name]?.type === "number" ? Number(text) : text]];
    }),
  );
}

function buildRepositories(
  setup: SetupBlock,
  values: SetupFormValues,
  { actionKind, repoProviders }: DraftOptions,
): DerivedDraft {
  const provider = findRepoPicker(setup, actionKind)?.[1].provider;
  const repositories = getChosenRepositories(setup, values, actionKind);
  if (repositories.length === 0 || !provider) return {};
  // Without a list of providers nothing speaks against this one, so the repositories stay.
  if (repoProviders && !repoProviders.includes(provider)) return {};
  // False when there is no ref, and spreading false adds nothing. One ref goes to all the chosen
  // repositories.
  const ref = isPresent(values.ref) && { ref: toFormValueString(values.ref) };
  return { repos: repositories.map((url) => ({ url, ...ref, provider })) };
}

/**
 * An entry without a version leaves no template in the draft.
 */
const buildTemplateProvenance = (
  { id, version }: SetupManifestEntry,
  values: SetupFormValues,
): DerivedDraft => (version ? { template: { id, version, config: { ...values } } } : {});

/** A line is a source, and after it `ref=` and `repo_path=`. A list may also be given as JSON. */
export function parsePluginSources(value: unknown): unknown {
  // Values that aren't text, such as a list that is already made, go back untouched.
  if (typeof value !== "string" || value === "") return value;
  const text = value.trim();
  if (text.startsWith("[")) {
    try {
      return JSON.parse(text);
    } catch {
      // Text that begins like a list but can't be parsed is kept whole as one source.
      return [{ source: text }];
    }
  }
  // A blank line splits into a single empty word and is filtered out. Words other than ref= or
  // repo_path= with a value are dropped, and of a repeated key the last one stays.
  return text
    .split(/\r?\n/)
    .map((line) => line.trim().split(/\s+/))
    .filter(([source]) => source)
    .map(([source, ...words]) => ({
      source,
      ...Object.fromEntries(
        words
          .map((word) => /^(ref|repo_path)=(.+)$/.exec(word))
          .flatMap((match) => (match ? [[match[1], match[2]]] : [])),
      ),
    }));
}

/**
 * Fills in the strings at any depth of the config; the names of its members and its other values
 * stay as they are.
 */
function renderConfig(value: unknown, context: Record<string, unknown>): unknown {
  if (typeof value === "string") return expandTemplateValue(value, context);
  if (Array.isArray(value)) return value.map((item) => renderConfig(item, context));
  if (!isRecord(value)) return value;
  const members = Object.entries(value);
  return Object.fromEntries(members.map(([name, member]) => [name, renderConfig(member, context)]));
}

/** The request that makes the automation of the answers. Null when the entry has none for this way. */
export function deriveSetupDraft(
  entry: SetupManifestEntry,
  values: SetupFormValues,
  options: DraftOptions = {},
): DerivedDraft | null {
  const { setup } = entry;
  if (setup.mode !== "direct") return null;
  // The default replaces undefined only, so an empty path still reaches the upload branch as
  // empty.
  const { tarballPath = DRAFT_TARBALL_PLACEHOLDER_PATH, actionKind } = options;
  const context = { form: values, automation: entry };
  const expand = (template: string) => expandTemplateText(template, context);
  const trigger = buildSetupTrigger(entry, values, options);
  const kind = selectedActionKind(entry, actionKind);
  const name = buildAutomationName(entry, values, actionKind);
  const common = { name, ...(trigger && { trigger }) };

  if (isBundleEntry(entry) && setup.bundle) {
    const { entrypoint, setupScript, timeout, version, config } = setup.bundle;
    // The order of the spreads matters: the bundle's own timeout comes after the run options and
    // so overrides an answered one. The template carries the bundle's version, not the entry's.
    return {
      ...common,
      ...buildRunOptions(setup, values, actionKind, true),
      tarball_path: tarballPath,
      entrypoint,
      ...(setupScript && { setup_script_path: setupScript }),
      ...(timeout && { timeout }),
      template: { id: entry.id, version, config: renderConfig(config, context) },
    };
  }
  if (setup.actions && kind === "upload") {
    const { upload } = setup.actions;
    if (!upload) return null;
    // Expanded before it is tested, so a template that comes out empty adds no setup script.
    const script = upload.setupScript && expand(upload.setupScript);
    return {
      ...common,
      ...buildRunOptions(setup, values, actionKind, true),
      tarball_path: tarballPath || expand(upload.tarballPath),
      entrypoint: expand(upload.entrypoint),
      ...(script && { setup_script_path: script }),
    };
  }
  const plugin = kind === "plugin" ? setup.actions?.plugin : undefined;
  // A plugin action brings its own prompt. Failing that, the prompt action's is used, and for an
  // entry without actions the prompt of the setup itself.
  const prompt = setup.actions ? (plugin ?? setup.actions.prompt)?.prompt : setup.prompt;
  if (!prompt) return null;
  return {
    ...common,
    prompt: expand(prompt),
    ...buildRunOptions(setup, values, actionKind, false),
    ...buildRepositories(setup, values, options),
    ...(plugin && { plugins: parsePluginSources(expandTemplateValue(plugin.plugins, context)) }),
    ...buildTemplateProvenance(entry, values),
  };
}

const FORM_PLACEHOLDER_PATTERN = /\{\{form\.([A-Za-z0-9_.]+)\}\}/g;

/**
 * Yields each string of a draft with its path, such as trigger.on or repos[0].url. These paths
 * become the keys of the mapping.
 */
function* textsOf(value: unknown, path = ""): Generator<[path: string, text: string]> {
  if (typeof value === "string") yield [path, value];
  else if (Array.isArray(value)) {
    for (const [index, item] of value.entries()) yield* textsOf(item, `${path}[${index}]`);
  } else if (isRecord(value)) {
    for (const [name, member] of Object.entries(value)) {
      yield* textsOf(member, path ? `${path}.${name}` : name);
    }
  }
}

/** The fields from which each part of the request comes, for errors that name such a part. */
export function mapDraftPathsToFormFields(
  entry: SetupManifestEntry,
  triggerKind?: SetupTriggerKind | null,
  actionKind?: MaybeActionKind,
): ReadonlyMap<string, string[]> {
  const { setup } = entry;
  // A given kind is looked at alone. Otherwise several kinds are gone through one by one, while a
  // sole kind stays null and is left for the derivation to find.
  const allOr = <Kind>(kind: Kind | null | undefined, kinds: Kind[]) =>
    kind ? [kind] : kinds.length > 1 ? kinds : [null];
  const fieldsByPath = new Map<string, Set<string>>();
  for (const action of allOr<MaybeActionKind>(actionKind, actionKinds(setup))) {
    for (const trigger of allOr(triggerKind, getSetupTriggerKinds(setup))) {
      const names = Object.keys(getSetupFields(setup, trigger, action));
      // Each field answers with its own placeholder: "on" is answered with {{form.on}}, which then
      // turns up at trigger.on.
      const values = Object.fromEntries(names.map((name) => [name, `{{form.${name}}}`]));
      // The empty path makes an upload expand its own tarballPath template, so that fields used
      // there are found too; the default path would hide them.
      const draft = deriveSetupDraft(entry, values, {
        triggerKind: trigger,
        actionKind: action,
        ...(selectedActionKind(entry, action) === "upload" && { tarballPath: "" }),
      });
      for (const [path, text] of textsOf(draft)) {
        for (const [, name = ""] of text.matchAll(FORM_PLACEHOLDER_PATTERN)) {
          // The sets join what the rounds find, so a field met under two trigger kinds is listed
          // once for a path.
          fieldsByPath.set(path, (fieldsByPath.get(path) ?? new Set()).add(name));
        }
      }
    }
  }
  return new Map([...fieldsByPath].map(([path, names]) => [path, [...names]]));
}
