/*
 * Turns the bodies that create or change an automation into checked, typed values. The creating
 * requests and the change request are built from the same groups of field checks, so a name or a
 * trigger meets the same rules on either way. CheckedTrigger goes beyond the stored shape and
 * works out whether a schedule has a next time and whether a filter can be read.
 */
import { z } from "zod";
import { checkFilter } from "./events/check-filter.ts";
import { messageOf } from "./message-of.ts";
import { isTimeZone, nextTime } from "./schedule.ts";
import { PluginSource, Repository, Trigger } from "./store/automation.ts";

const noTimeZone = (name: string) => `There is no time zone "${name}".`;

/** Refuses triggers that would look active and never fire. */
export const CheckedTrigger = Trigger.superRefine((trigger, context) => {
  // The path is relative to the trigger: inside a request, Zod puts the outer field in front, so a
  // bad zone is reported at trigger.timezone.
  const refuse = (field: string, message: string) =>
    context.addIssue({ code: "custom", path: [field], message });
  if (trigger.type === "cron") {
    const { timezone } = trigger;
    // A missing or empty zone passes. A wrong one ends the check here, so it gives one issue under
    // its own field and the schedule isn't looked at.
    if (timezone && !isTimeZone(timezone)) return refuse("timezone", noTimeZone(timezone));
    try {
      // Two failures are kept apart: a schedule that can be read but has no next time, and one on
      // which nextTime throws.
      if (nextTime(trigger, new Date())) return;
      refuse("schedule", "This schedule never comes.");
    } catch {
      refuse("schedule", 'A schedule has five fields that can be read, such as "0 9 * * 1-5".');
    }
  } else if (trigger.filter) {
    try {
      checkFilter(trigger.filter);
    } catch (error) {
      refuse("filter", `The filter can't be read: ${messageOf(error)}`);
    }
  }
});

/** Of a draft that has none yet: it fires at nothing, and can be tried out by hand. */
export const NO_TRIGGER = { type: "event", source: "", on: [] };

/**
 * None of these fields has a default, because ChangeRequest takes them over too and has to tell a
 * field that wasn't sent from one that was.
 */
const common = {
  name: z.string({ error: "A name is required." }).trim().min(1, "A name is required."),
  description: z.string().nullish(),
  trigger: CheckedTrigger,
  timezone: z
    .string()
    .refine((name) => !name || isTimeZone(name), {
      error: ({ input }) => noTimeZone(String(input)),
    })
    .nullish()
    .describe("Of a schedule whose trigger names none."),
  timeout: z.int().min(0).nullish().describe("In seconds. None or 0: the usual limit."),
  model: z.string().nullish().describe("An LLM profile's name. None: the active one."),
  agent_profile_id: z.string().nullish().describe("Stands in place of the model."),
  tags: z.array(z.string().trim().min(1)).optional(),
  keep_alive: z.boolean().optional(),
  factory_id: z.string().nullish(),
  visibility: z.enum(["private", "organization"]).nullish(),
};
/**
 * Trimming comes before the length check, so a prompt of blanks alone is refused as if it were
 * missing.
 */
const prompt = z.string({ error: "A prompt is required." }).trim().min(1, "A prompt is required.");
const script = {
  tarball_path: z.string().min(1).describe("What the upload of the bundle has answered."),
  entrypoint: z.string().trim().min(1).describe('Such as "python3 main.py".'),
  setup_script_path: z.string().nullish().describe("Runs before the entrypoint."),
};
const creating = {
  enabled: z.boolean().default(true),
  run_as_user_id: z.string().nullish(),
  template: z.unknown().optional(),
};

export const PromptRequest = z.object({
  ...common,
  ...creating,
  prompt,
  repos: z.array(Repository).nullish().describe("Cloned before the agent begins."),
  plugins: z.array(PluginSource).nullish(),
});
export type PromptRequest = z.infer<typeof PromptRequest>;

export const ScriptRequest = z.object({ ...common, ...creating, ...script });
export type ScriptRequest = z.infer<typeof ScriptRequest>;

const config = z.record(z.string(), z.unknown());

/**
 * The template is a loose object, so keys beyond id and version are kept, where a plain z.object
 * would drop them.
 */
export const PluginSpecRequest = z.object({
  name: common.name,
  plugin: PluginSource,
  config: config.nullish().describe("What the program finds in config.json."),
  trigger: CheckedTrigger.nullish().describe("None: the schedule that the plugin suggests."),
  template: z.looseObject({ id: z.string().min(1), version: z.string() }),
  enabled: creating.enabled,
});
export type PluginSpecRequest = z.infer<typeof PluginSpecRequest>;

/**
 * `enabled` is declared anew without the default of the creating requests. In Zod 4 a default
 * still applies inside an optional field, so a change of the name alone would otherwise carry
 * enabled: true.
 */
export const ChangeRequest = z
  .object({
    ...common,
    ...script,
    enabled: z.boolean(),
    prompt,
    repos: z.array(Repository).nullable(),
    config: config.describe("Of a program that a plugin has brought."),
  })
  .partial();
export type ChangeRequest = z.infer<typeof ChangeRequest>;
