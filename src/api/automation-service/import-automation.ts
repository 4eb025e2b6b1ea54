/*
 * Creates an automation from an import spec and leaves it turned off. A script is uploaded and
 * then created in a single request that already says so. A prompt or plugin automation takes two:
 * it is created with a placeholder trigger, then gets its real trigger and is turned off, and it
 * is deleted again if that second step fails.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import {
  getAutomationEndpoint,
  getAutomationIdEndpoint,
  getImportExportSpec,
} from "#/manifests/automation-interface.ts";
import type { Automation, AutomationImportSpec, AutomationTrigger } from "#/types/automation.ts";
import { base64ToBytes } from "#/utils/data/base64.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { uploadAutomationTarball } from "./bundle-calls.ts";
import { automationCreateEndpointForTarget } from "./create-endpoints.ts";
import { requestAutomation } from "./request-automation.ts";

/**
 * Translates the trigger of the spec into the backend's form. Whatever is not an event becomes
 * "cron".
 */
function buildImportedTrigger({ trigger, timezone }: AutomationImportSpec): AutomationTrigger {
  if (trigger.type === "event") {
    const { source = "", on, filter } = trigger;
    return dropUndefined({ type: "event", source, on, filter: filter || undefined });
  }
  // The spec's own time zone wins over that of the trigger, and UTC is the last resort. A trigger
  // with "0 9 * * *" and no zone anywhere means nine o'clock UTC.
  return {
    type: "cron",
    schedule: trigger.schedule ?? "",
    timezone: timezone || trigger.timezone || "UTC",
  };
}

/** Those that every kind of automation takes. */
const commonFields = ({ name, model, timeout }: AutomationImportSpec, factoryId?: string) => ({
  name,
  model: model || undefined,
  timeout: timeout ?? undefined,
  factory_id: factoryId || undefined,
});

/**
 * The body of the first of two requests, for prompts and plugins alike. The real trigger is absent
 * on purpose and follows with the PATCH.
 */
function buildCreateAutomationBody(spec: AutomationImportSpec, factoryId?: string) {
  const { prompt, repository, branch, plugins = [] } = spec;
  // Thrown while the request is still being put together, so nothing has been created by then.
  if (!prompt) throw new Error("An automation prompt is required for import.");
  const { repoProvider, placeholderEventSource } = getImportExportSpec().importDefaults;
  // A full address already names its host, as in "git@host:acme/app", and goes without a provider.
  // The short "acme/app" needs the default one.
  const isAddress = repository?.includes("://") || repository?.startsWith("git@");
  return dropUndefined({
    ...commonFields(spec, factoryId),
    prompt,
    // Made in one piece, it would be on: this event never comes.
    trigger: { type: "event", source: placeholderEventSource, on: `pending.${randomUUID()}` },
    repos: repository
      ? [
          dropUndefined({
            url: repository,
            ref: branch || undefined,
            provider: isAddress ? undefined : repoProvider,
          }),
        ]
      : undefined,
    plugins: plugins.length > 0 ? plugins.map((source) => ({ source })) : undefined,
  });
}

/**
 * Needs no placeholder and no clean-up, because enabled: false is part of the creating request.
 */
async function createScriptAutomation(
  active: ActiveBackend,
  spec: AutomationImportSpec,
  script: NonNullable<AutomationImportSpec["script"]>,
  factoryId?: string,
): Promise<Automation> {
  // Looked up first, so a deployment without bundle support throws before the archive is uploaded.
  const path = automationCreateEndpointForTarget("custom");
  const archive = base64ToBytes(script.tarball_base64);
  // The upload runs while this object is being built, so its path is known before the automation
  // is created. If it fails, no creating request is sent.
  const body = dropUndefined({
    ...commonFields(spec, factoryId),
    trigger: buildImportedTrigger(spec),
    enabled: false,
    tarball_path: await uploadAutomationTarball(active, spec.name, archive),
    entrypoint: script.entrypoint,
    setup_script_path: script.setup_script_path || undefined,
  });
  return requestAutomation(active, { method: "POST", path, body });
}

/** Makes the automation of a file, turned off. All of it goes to the given backend, or nothing stays. */
export async function importAutomation(
  active: ActiveBackend,
  spec: AutomationImportSpec,
  factoryId?: string,
): Promise<Automation> {
  // A script takes precedence: the prompt, plugins and repository of the spec are then not sent.
  if (spec.script) return createScriptAutomation(active, spec, spec.script, factoryId);
  const created = await requestAutomation<Automation>(active, {
    method: "POST",
    path: getAutomationEndpoint(spec.plugins?.length ? "createPlugin" : "createPrompt"),
    body: buildCreateAutomationBody(spec, factoryId),
  });
  const path = getAutomationIdEndpoint("detail", created.id);
  // Both changes go in one request, so the real trigger is not set while the automation is still
  // on.
  const body = { trigger: buildImportedTrigger(spec), enabled: false };
  try {
    // The await is needed: without it, a rejected PATCH would leave the function without passing
    // through the catch.
    return await requestAutomation<Automation>(active, { method: "PATCH", path, body });
  } catch (error) {
    // If deleting fails too, the thrown AggregateError carries both causes and replaces the first
    // error. The automation may then still exist.
    await requestAutomation(active, { method: "DELETE", path }).catch((cleanUpError: unknown) => {
      throw new AggregateError(
        [error, cleanUpError],
        "Failed to disable the imported automation and clean it up.",
      );
    });
    throw error;
  }
}
