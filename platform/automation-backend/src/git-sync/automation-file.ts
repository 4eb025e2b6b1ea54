import { createHash } from "node:crypto";
import { stringify } from "yaml";
import { z } from "zod";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";
import { isTooDeep } from "../../../server-kit/src/json/is-too-deep.ts";
import { switched } from "../build-automation.ts";
import type { Worker } from "../open-worker.ts";
import { check } from "../read-checked.ts";
import { ChangeRequest } from "../requests.ts";
import { PluginSource, PluginSpec, Repository, type Automation } from "../store/automation.ts";

/** What an automation does, which is the same wherever it runs. */
export type AutomationContent = {
  fields: Record<string, unknown>;
  /** Of a script. */
  bundle: Uint8Array | null;
  /** Absent where git doesn't record it. */
  enabled?: boolean | undefined;
};

/** What each backend has of its own: other people, other groups, another past. */
const OWN_FIELDS = new Set([
  "id",
  "created_at",
  "updated_at",
  "last_triggered_at",
  "state",
  "enabled",
  "disabled_reason",
  "disabled_detail",
  "disabled_at",
  "factory_id",
  "user_id",
  "run_as_kind",
  "created_by_user_id",
  "tarball_path",
]);

/** Whoever may write to the repository may have written it. */
const FileContent = ChangeRequest.omit({ repos: true, tarball_path: true })
  .required({ name: true, trigger: true })
  .extend({
    preset_metadata: z
      .looseObject({
        preset_type: z.enum(["prompt", "plugin"]).optional(),
        repos: z.array(Repository).optional(),
        plugins: z.array(PluginSource).optional(),
      })
      .optional(),
    plugin_spec: PluginSpec.optional(),
    tarball_base64: z.base64().optional(),
  })
  .loose()
  .refine(
    ({ prompt, tarball_base64, plugin_spec }) => prompt || tarball_base64 || plugin_spec,
    "It has neither a prompt nor a script.",
  );

/** Beside the bundle. */
const MAX_LENGTH = 1_000_000;
const TOO_LARGE = "Beside its bundle it has more than 1 MB.";
/** A thousand times what a usual one needs. */
const LIMIT_MS = 5000;

const isGiven = (value: unknown) => value !== undefined && value !== null;

const pickFields = (record: object, isWanted: (name: string, value: unknown) => boolean) =>
  Object.fromEntries(Object.entries(record).filter(([name, value]) => isWanted(name, value)));

export function fieldsOf({ preset_metadata, ...automation }: Automation): Record<string, unknown> {
  const fields = pickFields(automation, (name, value) => !OWN_FIELDS.has(name) && isGiven(value));
  if (!preset_metadata) return fields;
  // Who changes the prompt in the file should have to do it once.
  const { prompt: _, ...preset } = preset_metadata;
  return { ...fields, preset_metadata: preset };
}

/** Of equal content it is the same, in whatever order the fields stand. */
export function fingerprintOf(fields: Record<string, unknown>, bundleDigest: string | null) {
  const inOrder = (_name: string, value: unknown) =>
    isRecord(value)
      ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
      : value;
  return digestOf(JSON.stringify([fields, bundleDigest], inOrder));
}

export const digestOf = (content: string | Uint8Array): string =>
  createHash("sha256").update(content).digest("hex");

export function writeAutomationFile({ fields, bundle, enabled }: AutomationContent): string {
  const { name, description, trigger, prompt, ...others } = fields;
  const inReadingOrder = { name, description, enabled, trigger, prompt, ...others };
  return stringify(
    {
      ...pickFields(inReadingOrder, (_name, value) => isGiven(value)),
      ...(bundle && { tarball_base64: Buffer.from(bundle).toString("base64") }),
    },
    { lineWidth: 0 },
  );
}

type ReadYaml = { json: string | null } | { problem: string };

/** Throws for what is no automation, with the reason. `length` is that of all but the bundle. */
export async function readAutomationFile(
  text: string,
  yaml: Worker,
): Promise<AutomationContent & { length: number }> {
  // The bundle stands in one line as it is, and needs no parser.
  const [bundleLine, base64] = /^tarball_base64: ([\w+/]+=*)$/m.exec(text) ?? [];
  const rest = bundleLine === undefined ? text : text.replace(bundleLine, "");
  if (rest.length > MAX_LENGTH) throw new Error(TOO_LARGE);
  const read = await yaml.ask<ReadYaml>({ text: rest, maxLength: 2 * MAX_LENGTH }, LIMIT_MS);
  if (!read) throw new Error("It takes too long, or too much memory.");
  if ("problem" in read) throw new Error(read.problem);
  if (read.json === null) throw new Error(TOO_LARGE);
  const content: unknown = JSON.parse(read.json);
  if (isTooDeep(content)) throw new Error("It is nested too deeply.");
  const whole = isRecord(content) && base64 ? { ...content, tarball_base64: base64 } : content;
  const parsed = check(FileContent, whole);
  if (!parsed.success) throw new Error(parsed.error.issues.map(({ message }) => message).join(" "));
  const { enabled, tarball_base64: bundle, ...fields } = parsed.data;
  return {
    fields: pickFields(fields, (name, value) => !OWN_FIELDS.has(name) && isGiven(value)),
    bundle: bundle === undefined ? null : Buffer.from(bundle, "base64"),
    enabled,
    length: read.json.length,
  };
}

/** The automation as the file has it, in the place of the one that is here. */
export function applyAutomationFile(
  id: string,
  before: Automation | null,
  { fields, enabled }: AutomationContent,
  tarballPath: string | undefined,
): Automation {
  const time = new Date().toISOString();
  const own = before
    ? (pickFields(before, (name) => OWN_FIELDS.has(name)) as Partial<Automation>)
    : { ...switched(enabled ?? false), created_at: time, last_triggered_at: null };
  const { preset_metadata: preset, ...others } = fields as Partial<Automation>;
  const { prompt = null } = others;
  return {
    tags: [],
    model: null,
    ...others,
    ...own,
    ...(before && enabled !== undefined && enabled !== before.enabled && switched(enabled)),
    ...(preset && {
      preset_metadata: { ...preset, ...(preset.preset_type && prompt && { prompt }) },
    }),
    id,
    prompt,
    tarball_path: tarballPath,
    updated_at: time,
  } as Automation;
}
