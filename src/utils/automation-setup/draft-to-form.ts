import type { AutomationDraft, DraftEndpoint } from "#/types/automation.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { stampFields } from "./automation-to-form.ts";
import { joinEventKeys } from "#/utils/automations/join-event-keys.ts";
import type { AutomationFormFields, AutomationKind } from "./form-fields.ts";
import type { AutomationFormSession } from "./form-session.ts";
import { buildFormKey, buildSetupFormValues } from "./form-values.ts";
import { type PluginListEntry, serializePluginList } from "./plugin-list.ts";

const text = (value: unknown): string | undefined =>
  typeof value === "string" ? value : undefined;

const KIND_BY_ENDPOINT: Record<DraftEndpoint, AutomationKind> = {
  "/v1": "custom",
  "/v1/preset/plugin": "plugin",
  "/v1/preset/prompt": "prompt",
};

const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

const readDraftPlugins = ({ plugins }: Record<string, unknown>): PluginListEntry[] =>
  recordsOf(plugins).map(({ source, ref }) => ({
    source: text(source) ?? "",
    ref: text(ref) ?? "",
  }));

function readDraftRepositories({ repos, repository }: Record<string, unknown>): string | undefined {
  const urls = recordsOf(repos).flatMap(({ url }) => text(url)?.trim() || []);
  return urls.length > 0 ? urls.join(", ") : text(repository);
}

function readTrigger(trigger: unknown): AutomationFormFields {
  if (!isRecord(trigger)) return {};
  const { schedule } = trigger;
  return dropUndefined({
    triggerKind: trigger.type === "event" ? "event" : "cron",
    ...(isFilledText(schedule) && {
      frequency: "custom" as const,
      customSchedule: schedule,
      timezone: text(trigger.timezone) || "UTC",
    }),
    eventSource: text(trigger.source),
    eventKey: joinEventKeys(trigger.on),
    eventFilter: text(trigger.filter),
  });
}

/** What a saved draft says of the form. */
function readDraftFields({ endpoint, name, draft: body }: AutomationDraft): AutomationFormFields {
  const plugins = readDraftPlugins(body);
  const [first] = plugins;
  return dropUndefined({
    kind: KIND_BY_ENDPOINT[endpoint],
    name: name ?? text(body.name),
    runAsUserId: text(body.run_as_user_id),
    factoryId: text(body.factory_id),
    prompt: text(body.prompt),
    entrypoint: text(body.entrypoint),
    // A script without one gets none.
    setupScriptPath:
      text(body.setup_script_path) ?? (isFilledText(body.tarball_path) ? "" : undefined),
    model: text(body.model),
    agentProfileId: text(body.agent_profile_id),
    visibility: body.visibility === "private" ? ("private" as const) : undefined,
    repository: readDraftRepositories(body),
    ...(first && {
      pluginSource: first.source,
      pluginRef: first.ref,
      pluginList: serializePluginList(plugins),
    }),
    ...readTrigger(body.trigger),
    ...(typeof body.timeout === "number" && {
      showTimeout: true,
      timeoutSeconds: String(body.timeout),
    }),
  });
}

/** The form with which a saved draft goes on. */
export function draftToFormSession(draft: AutomationDraft): AutomationFormSession {
  const form = readDraftFields(draft);
  const sources = readDraftPlugins(draft.draft).flatMap(({ source }) => source || []);
  const { factory_id, tarball_path } = draft.draft;
  const session: AutomationFormSession = dropUndefined({
    prompt: form.prompt ?? "",
    kind: form.kind ?? "prompt",
    plugins: sources.length > 0 ? sources : undefined,
    form,
    fieldMetadata: stampFields(form, draft.updatedAt),
    savedAt: draft.updatedAt,
    savedContent: JSON.stringify(draft.draft),
    serverDraftId: draft.id,
    materializedAutomationId: draft.materializedAutomationId ?? undefined,
    factoryId: isFilledText(factory_id) ? factory_id : undefined,
    // Its code can't be read back into the form, and must not be replaced by the form's own.
    existingCustomTarballPath:
      form.kind === "custom" && isFilledText(tarball_path) ? tarball_path : undefined,
  });
  return { ...session, savedDraftRequestKey: buildFormKey(buildSetupFormValues(session)) };
}
