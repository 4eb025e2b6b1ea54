/*
 * Builds automations from requests and applies changes to existing ones. The builders for prompts,
 * scripts and plugins share one beginning, which sets the id, times, state, owner and time zone,
 * and add what differs. The functions return new objects, leave the given automation as it is and
 * store nothing, so saving is up to the caller.
 */
import { randomUUID } from "node:crypto";
import { checkConfig } from "./plugins/check-config.ts";
import type { PluginManifest } from "./plugins/plugin-manifest.ts";
import type { ChangeRequest, PluginSpecRequest, PromptRequest, ScriptRequest } from "./requests.ts";
import type { Automation, Trigger } from "./store/automation.ts";

type Preset = NonNullable<Automation["preset_metadata"]>;

/** Who asks, on a backend of several users. */
export type Caller = string | null;

export const buildPromptAutomation = (
  { repos, plugins, template, ...request }: PromptRequest,
  kind: "prompt" | "plugin",
  caller: Caller,
): Automation => ({
  ...begin(request, caller),
  prompt: request.prompt,
  preset_metadata: {
    preset_type: kind,
    prompt: request.prompt,
    ...(repos?.length && { repos }),
    ...(plugins?.length && { plugins }),
    ...(template !== undefined && { template }),
  },
});

/**
 * The metadata holds a template at most and no `preset_type`, by which a later change tells that
 * there is no prompt to keep in step.
 */
export const buildScriptAutomation = (
  { template, ...request }: ScriptRequest,
  caller: Caller,
): Automation => ({
  ...begin(request, caller),
  prompt: null,
  ...(template !== undefined && { preset_metadata: { template } }),
});

export const buildPluginSpecAutomation = (
  { plugin, config, template, trigger, ...request }: PluginSpecRequest,
  { description, automation, tarball_path }: PluginManifest & { tarball_path: string },
  caller: Caller,
): Automation => {
  // The schema is stored with the automation, so that a later change of the configuration can be
  // checked without the manifest.
  const { entrypoint, setup_script_path, config_schema, suggested_trigger } = automation;
  return {
    ...begin({ ...request, description, trigger: trigger ?? suggested_trigger }, caller),
    prompt: null,
    tarball_path,
    entrypoint,
    setup_script_path,
    plugin_spec: { plugin, config: config ?? {}, config_schema },
    preset_metadata: { template },
  };
};

function begin(
  {
    enabled,
    run_as_user_id,
    timezone,
    ...request
  }: Omit<PromptRequest, "prompt"> | Omit<ScriptRequest, "tarball_path" | "entrypoint">,
  caller: Caller,
): Omit<Automation, "prompt"> {
  const time = new Date().toISOString();
  // The order matters: a request may replace the defaults above it, but not the id, state, owner
  // and times below it.
  return {
    model: null,
    tags: [],
    ...request,
    trigger: inZone(request.trigger, request.trigger.timezone || timezone),
    id: randomUUID(),
    ...switched(enabled),
    ...ownedBy(run_as_user_id ?? null, caller),
    created_at: time,
    updated_at: time,
    last_triggered_at: null,
  };
}

/** A service account runs it in place of who asks. */
export const ownedBy = (serviceAccount: string | null, caller: Caller) =>
  serviceAccount === null
    ? { run_as_kind: undefined, created_by_user_id: undefined, user_id: caller ?? undefined }
    : {
        run_as_kind: "service",
        created_by_user_id: caller ?? undefined,
        user_id: serviceAccount,
      };

/**
 * The fields set to undefined are needed: spread over a stored automation, they clear the reason
 * and time of an earlier switch-off.
 */
export const switched = (enabled: boolean) =>
  enabled
    ? {
        enabled,
        state: "ACTIVE" as const,
        disabled_reason: undefined,
        disabled_detail: undefined,
        disabled_at: undefined,
      }
    : {
        enabled,
        state: "INACTIVE" as const,
        disabled_reason: "manual",
        disabled_detail: { source: "user" },
        disabled_at: new Date().toISOString(),
      };

/** Answers have the zone of a schedule beside the trigger too, so it may also be sent there. */
const inZone = (trigger: Trigger, timezone: unknown): Trigger =>
  trigger.type === "cron" && typeof timezone === "string" && timezone
    ? { ...trigger, timezone }
    : trigger;

/** Each field that is sent replaces the stored one whole. */
export function changeAutomation(
  automation: Automation,
  { enabled, repos, timezone, config, ...changes }: ChangeRequest,
): Automation {
  // The old repositories are taken out so that an empty list can remove them: [] leaves no
  // `repos`, while a request without the field keeps the earlier ones.
  const { repos: before, ...preset }: Preset = automation.preset_metadata ?? {};
  const chosen = repos === undefined ? before : repos;
  // A prompt is kept twice, in the automation and in its preset, so both have to change together.
  const changed: Preset = {
    ...preset,
    ...(changes.prompt !== undefined && preset.preset_type && { prompt: changes.prompt }),
    ...(chosen?.length && { repos: chosen }),
  };
  // The trigger follows the changes because it may need a zone added. If only a zone is sent, the
  // stored schedule takes it; a zone inside a sent trigger wins over the one beside it.
  return {
    ...automation,
    ...changes,
    trigger: inZone(changes.trigger ?? automation.trigger, changes.trigger?.timezone || timezone),
    ...(enabled !== undefined && switched(enabled)),
    ...(config &&
      automation.plugin_spec && { plugin_spec: changeConfig(automation.plugin_spec, config) }),
    ...((automation.preset_metadata || repos !== undefined) && { preset_metadata: changed }),
    updated_at: new Date().toISOString(),
  };
}

/**
 * The new configuration isn't merged with the old one: what it leaves out doesn't carry over.
 */
const changeConfig = (
  spec: NonNullable<Automation["plugin_spec"]>,
  config: Record<string, unknown>,
) => ({
  ...spec,
  config: checkConfig(spec.config_schema, config),
});
