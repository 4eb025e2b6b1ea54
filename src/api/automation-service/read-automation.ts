/*
 * Turns unknown answers of the automation backend into the app's types. Each reader passes its
 * schema to `read`, which throws only when the answer fails as a whole; within it, unreadable
 * fields and list entries give way one by one. Automations then go through `withPresetSources`.
 * The results are cast, so the compiler doesn't notice when a schema and its type drift apart.
 */
import * as z from "zod/mini";
import type { Automation, AutomationPage, AutomationRunPage } from "#/types/automation.ts";
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { withPresetSources } from "#/utils/automations/automation-preset-sources.ts";
import {
  anyRecord,
  filledText,
  listOf,
  orUndefined,
  recordOf,
} from "#/utils/data/tolerant-schemas.ts";

// One odd field must not cost the whole page. Those that only newer backends know stay.

const text = orUndefined(z.nullable(z.string()));
/**
 * Null stays null, while a value of another type reads as undefined.
 */
const number = orUndefined(z.nullable(z.number()));
const record = orUndefined(z.nullable(anyRecord));

/**
 * Only `type` has no fallback here. Without a readable one the whole trigger fails, and
 * `automationSchema` puts `{ type: "cron" }` in its place.
 */
const triggerSchema = z.looseObject({
  type: z.string(),
  schedule: text,
  timezone: text,
  schedule_human: text,
  source: text,
  on: orUndefined(z.union([z.string(), listOf(z.string())])),
  filter: text,
});

/**
 * An automation without a readable `id` fails entirely: a page drops it, `readAutomation` throws.
 * A field added here needs a fallback of its own, or one odd value costs the automation.
 */
const automationSchema = z.looseObject({
  id: filledText,
  name: z.catch(z.string(), ""),
  trigger: z.catch(triggerSchema, { type: "cron" }),
  description: text,
  state: text,
  prompt: text,
  model: text,
  agent_profile_id: text,
  timeout: number,
  timezone: text,
  tags: orUndefined(listOf(z.string())),
  factory_id: text,
  visibility: text,
  notification: text,
  run_as_kind: text,
  user_id: text,
  created_by_user_id: text,
  last_triggered_at: text,
  disabled_reason: text,
  disabled_detail: record,
  preset_metadata: record,
  plugin_spec: record,
  repositories: orUndefined(listOf(z.looseObject({ url: filledText }))),
  plugins: orUndefined(listOf(z.string())),
  repository: text,
  branch: text,
  tarball_path: text,
  entrypoint: text,
  setup_script_path: text,
});

/**
 * `status` isn't listed, so it passes through unchecked, like any other unlisted field.
 */
const runSchema = z.looseObject({
  id: filledText,
  conversation_id: text,
  bash_command_id: text,
  current_phase: text,
  error_detail: text,
  started_at: text,
  completed_at: text,
  run_metadata: record,
});

const count = orUndefined(z.number());
const automationPageSchema = z.looseObject({ automations: listOf(automationSchema), total: count });
const runPageSchema = z.looseObject({ runs: listOf(runSchema), total: count });

const texts = z.catch(listOf(z.string()), []);
const capabilitiesSchema = z.looseObject({
  features: texts,
  triggerKinds: texts,
  eventSources: texts,
  eventTypes: texts,
  eventTypesBySource: orUndefined(recordOf(listOf(z.string()))),
  eventOptionsBySource: orUndefined(
    recordOf(listOf(z.looseObject({ key: filledText, label: z.string(), group: z.string() }))),
  ),
  repoProviders: texts,
  triggers: z.catch(z.looseObject({ cron: orUndefined(z.looseObject({ timezones: texts })) }), {}),
});

function read<Schema extends z.ZodMiniType>(schema: Schema, answer: unknown): z.output<Schema> {
  const { success, data } = schema.safeParse(answer);
  if (!success) throw new Error("The automation backend gave an answer that can't be read.");
  return data;
}

export const readAutomationCapabilities = (answer: unknown): AutomationCapabilities =>
  read(capabilitiesSchema, answer) as unknown as AutomationCapabilities;

export const readAutomation = (answer: unknown): Automation =>
  withPresetSources(read(automationSchema, answer) as Automation);

export function readAutomationPage(answer: unknown): AutomationPage {
  // The default counts the automations that could be read. A readable total is kept, even when
  // entries were dropped.
  const { automations, total = automations.length } = read(automationPageSchema, answer);
  return { automations: (automations as Automation[]).map(withPresetSources), total };
}

export function readAutomationRunPage(answer: unknown): AutomationRunPage {
  const page = read(runPageSchema, answer);
  // The spread comes first, so that unlisted fields of the page stay but its total is replaced.
  return { ...page, total: page.total ?? page.runs.length } as AutomationRunPage;
}
