/*
 * Turns an automation into a versioned JSON file and reads such a file back into what an import
 * takes. On the way out, buildSpec gathers the fields, wrap adds kind and version, and the
 * serializer makes the text. On the way in, parseAutomationFile hands the parts to one
 * AutomationFileReader, whose shared list of issues is thrown as a whole at the end. Both ways
 * take kind and version from getImportExportSpec, so a change there makes files written earlier
 * fail to parse.
 */
import type { Automation, AutomationImportSpec } from "#/types/automation.ts";
import { base64ToBytes, bytesToBase64 } from "#/utils/data/base64.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { getImportExportSpec } from "./automation-interface.ts";

export type AutomationFile = { version: number; kind: string; spec: Record<string, unknown> };

/** An import takes no field that is null, unless null says something. */
const dropEmpty = (fields: object) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value != null));

function buildSpec(automation: Automation): Record<string, unknown> {
  const { name, trigger, enabled, prompt, model, repositories, ...others } = automation;
  // Only the first repository goes into the file, since the spec has room for one.
  const [source] = repositories ?? [];
  // A model that is undefined is left out, but null or an empty one is written as null, so the
  // file can tell "not stated" from "none". The other optional fields are dropped when empty. With
  // a repository entry, the branch is that entry's ref, even if it has none. The timezone is the
  // automation's own, then that of a trigger that isn't an event.
  return {
    name,
    trigger: dropEmpty(trigger),
    enabled,
    prompt: prompt || null,
    ...(model !== undefined && { model: model || null }),
    ...dropEmpty({
      repository: source?.url ?? (others.repository || null),
      branch: source ? source.ref : others.branch || null,
      timeout: others.timeout,
      plugins: others.plugins,
      notification: others.notification,
      timezone: others.timezone || (trigger.type === "event" ? null : trigger.timezone) || null,
    }),
  };
}

const wrap = (spec: Record<string, unknown>): AutomationFile => {
  const { fileKind, fileVersion } = getImportExportSpec();
  return { version: fileVersion, kind: fileKind, spec };
};

export const buildAutomationFile = (automation: Automation): AutomationFile =>
  wrap(buildSpec(automation));

export function buildScriptAutomationFile(
  automation: Automation,
  bundle: Uint8Array,
): AutomationFile {
  const { entrypoint, setup_script_path } = automation;
  // An empty entrypoint is refused here, as the parser would refuse the file later.
  if (!entrypoint) throw new Error("This automation has no entrypoint to export.");
  const script = {
    entrypoint,
    ...(setup_script_path && { setup_script_path }),
    tarball_base64: bytesToBase64(bundle),
  };
  // The script is added beside the prompt, which buildSpec has made null if it was empty.
  return wrap({ ...buildSpec(automation), script });
}

export const serializeAutomationFile = (file: AutomationFile): string =>
  `${JSON.stringify(file, null, 2)}\n`;

/** Lower-case words, joined by hyphens; the id where the name has none. */
export const getAutomationFileStem = ({ id, name }: Automation): string =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "") || id;

export const getAutomationFileName = (automation: Automation): string =>
  getAutomationFileStem(automation) + getImportExportSpec().filenameSuffix;

/** Tells all that is wrong with a file, a line for each. */
export class AutomationFileValidationError extends Error {
  override readonly name = "AutomationFileValidationError";
  readonly issues: string[];

  constructor(issues: string[]) {
    // The message is the issues joined by line breaks; code that needs them one by one reads the
    // list instead.
    super(issues.join("\n"));
    this.issues = issues;
  }
}

/**
 * Text of nothing but spaces counts as empty, but the value itself is never trimmed.
 */
const isFilled = (value: unknown): value is string =>
  typeof value === "string" && value.trim() !== "";

const TRIGGER_TYPES = ["cron", "schedule", "event"] as const;
/**
 * These may stand in a trigger of any type; which of them is required depends on the type and is
 * checked in trigger().
 */
const TRIGGER_TEXTS = ["schedule", "schedule_human", "timezone", "source", "filter"] as const;
const SPEC_TEXTS = ["repository", "branch", "notification", "timezone"] as const;

/** Reads the parts of a file, and notes what is wrong with each instead of stopping at the first. */
class AutomationFileReader {
  readonly issues: string[] = [];

  /**
   * Notes an issue where the condition fails, and returns the condition so that the caller can go
   * on accordingly.
   */
  expect(holds: boolean, path: string, expectation: string): boolean {
    if (!holds) this.issues.push(`${path}: ${expectation}`);
    return holds;
  }

  /**
   * Gives an empty string for a bad value, so that reading can go on; the noted issue keeps that
   * string from reaching an import.
   */
  requiredText(value: unknown, path: string): string {
    return this.expect(isFilled(value), path, "expected a non-empty string") ? String(value) : "";
  }

  /** Those of the texts that are there. */
  optionalTexts<Name extends string>(
    fields: Record<string, unknown>,
    names: readonly Name[],
    path: string,
  ): Partial<Record<Name, string>> {
    // Only undefined counts as absent. A null is kept here and then reported as not being a
    // string.
    const present = names.filter((name) => fields[name] !== undefined);
    for (const name of present) {
      this.expect(typeof fields[name] === "string", `${path}.${name}`, "expected a string");
    }
    // The cast holds once no issue is noted, which parseAutomationFile makes sure of before it
    // returns anything.
    return Object.fromEntries(present.map((name) => [name, fields[name]])) as Partial<
      Record<Name, string>
    >;
  }

  script(script: unknown): AutomationImportSpec["script"] {
    const path = "spec.script";
    if (!isRecord(script)) {
      this.expect(false, path, "expected an object");
      return undefined;
    }
    const entrypoint = this.requiredText(script.entrypoint, `${path}.entrypoint`);
    const setup = this.optionalTexts(script, ["setup_script_path"], path);
    const tarball_base64 = this.requiredText(script.tarball_base64, `${path}.tarball_base64`);
    // A missing or blank bundle has been reported already, so it isn't reported again as bad
    // base64.
    if (tarball_base64) {
      this.expect(isBase64(tarball_base64), `${path}.tarball_base64`, "expected base64");
    }
    return { entrypoint, ...setup, tarball_base64 };
  }

  trigger(trigger: unknown): AutomationImportSpec["trigger"] {
    const path = "spec.trigger";
    // Fills the return type when the trigger can't be read. It is returned only after an issue has
    // been noted, so no import gets this made-up type.
    const missing = { type: "cron" } as const;
    if (!isRecord(trigger)) {
      this.expect(false, path, "expected an object");
      return missing;
    }
    const type = TRIGGER_TYPES.find((known) => known === trigger.type);
    // An unknown type is reported only if there is text at all; otherwise requiredText has already
    // noted the issue.
    if (this.requiredText(trigger.type, `${path}.type`)) {
      const types = '"cron", "schedule", or "event"';
      this.expect(type !== undefined, `${path}.type`, `expected one of ${types}`);
    }
    const texts = this.optionalTexts(trigger, TRIGGER_TEXTS, path);
    const { on } = trigger;
    // An empty string passes here, because absent and blank keys matter only to event triggers. An
    // empty array fails at once.
    const isOnValid =
      on === undefined ||
      typeof on === "string" ||
      (Array.isArray(on) && on.length > 0 && on.every(isFilled));
    const expectation = "expected a string or a non-empty array of strings";
    this.expect(isOnValid, `${path}.on`, expectation);
    if (type === "event") {
      this.expect(isFilled(texts.source), `${path}.source`, "required for an event trigger");
      // For an event, an "on" of [] is reported twice, once for its form and once as required; a
      // blank string is reported only as required.
      const hasKeys = isOnValid && (Array.isArray(on) || isFilled(on));
      this.expect(hasKeys, `${path}.on`, "required for an event trigger");
    } else if (type) {
      this.expect(isFilled(texts.schedule), `${path}.schedule`, "required for a scheduled trigger");
    }
    if (!type) return missing;
    // The texts and "on" are kept whatever the type, so a scheduled trigger may carry fields it
    // doesn't need.
    return { type, ...texts, ...(on !== undefined && { on: on as string | string[] }) };
  }

  /** What may be null or absent, but nothing else that it isn't. */
  nullable<Value>(
    value: unknown,
    isValid: (value: unknown) => value is Value,
    path: string,
    expectation: string,
  ): Value | null | undefined {
    // Null and undefined are handed back as they came, since the result keeps a null but leaves
    // out what is undefined.
    if (value == null) return value as null | undefined;
    this.expect(isValid(value), path, expectation);
    return value as Value;
  }
}

/**
 * Text counts as base64 if base64ToBytes takes it without throwing; the bytes are thrown away.
 */
function isBase64(text: string): boolean {
  try {
    base64ToBytes(text);
    return true;
  } catch {
    return false;
  }
}

/**
 * Refuses 0, 1.5 and the text "5", as Number.isInteger converts nothing.
 */
const isPositiveInteger = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) > 0;

/** What the parsed text of a file says; fails with all that is wrong with it. */
export function parseAutomationFile(file: unknown): AutomationImportSpec {
  // A new reader for each call, so issues of one file can't show up in the next.
  const reader = new AutomationFileReader();
  if (!isRecord(file)) throw new AutomationFileValidationError(["file: expected a JSON object"]);
  const { fileKind, fileVersion } = getImportExportSpec();
  // The comparison is strict, so a version written as the text "1" is refused too.
  reader.expect(file.version === fileVersion, "version", `expected ${fileVersion}`);
  reader.expect(file.kind === fileKind, "kind", `expected "${fileKind}"`);
  const { spec } = file;
  if (!isRecord(spec)) {
    // Without a spec there is nothing more to read, so it stops here, but with the issues of
    // version and kind still told.
    throw new AutomationFileValidationError([...reader.issues, "spec: expected an object"]);
  }

  const name = reader.requiredText(spec.name, "spec.name");
  // A null script counts as no script, and then the prompt is required. With a script, the prompt
  // must be null or absent, so exactly one of the two describes the work.
  const script = spec.script == null ? undefined : reader.script(spec.script);
  let prompt: string | null = null;
  if (spec.script == null) prompt = reader.requiredText(spec.prompt, "spec.prompt");
  else {
    reader.expect(spec.prompt == null, "spec.prompt", "must be omitted for a script automation");
  }
  const trigger = reader.trigger(spec.trigger);
  reader.expect(typeof spec.enabled === "boolean", "spec.enabled", "expected a boolean");
  const texts = reader.optionalTexts(spec, SPEC_TEXTS, "spec");
  const model = reader.nullable(
    spec.model,
    isFilled,
    "spec.model",
    "expected a non-empty string or null",
  );
  const timeout = reader.nullable(
    spec.timeout,
    isPositiveInteger,
    "spec.timeout",
    "expected a positive integer",
  );
  const { plugins } = spec;
  // Unlike model and timeout, plugins may not be null; an empty array is accepted.
  reader.expect(
    plugins === undefined || (Array.isArray(plugins) && plugins.every(isFilled)),
    "spec.plugins",
    "expected an array of non-empty strings",
  );
  if (reader.issues.length > 0) throw new AutomationFileValidationError(reader.issues);
  // Built field by field, so unknown keys of the spec are ignored and not passed on.
  return {
    name,
    prompt,
    trigger,
    enabled: spec.enabled === true,
    ...texts,
    ...(script && { script }),
    ...(model !== undefined && { model }),
    ...(timeout !== undefined && { timeout }),
    ...(plugins !== undefined && { plugins: plugins as string[] }),
  };
}
