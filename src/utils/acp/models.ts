import type { AcpEffort, AcpModel } from "@velquin/agent-server-client";

export type AcpModelOption = { id: string; label: string };
export type AcpEffortChoice = { value: string; label: string };

type Reported<Record, Key extends keyof Record> = Pick<Record, Key> & { name?: string | null };

/** What an agent says in place of a model while it chooses by itself. */
const MANAGED_MODEL = "acp-managed";

export function fallbackEffortLabel(value: string): string {
  return value.charAt(0).toUpperCase() + value.slice(1);
}

export function toAcpModelOptions(
  models: Reported<AcpModel, "model_id">[] | null | undefined,
): AcpModelOption[] {
  return (models ?? [])
    .filter(({ model_id }) => model_id)
    .map(({ model_id, name }) => ({ id: model_id, label: name?.trim() || model_id }));
}

export function toAcpEffortChoices(
  efforts: Reported<AcpEffort, "value">[] | null | undefined,
): AcpEffortChoice[] {
  return (efforts ?? [])
    .filter(({ value }) => value)
    .map(({ value, name }) => ({ value, label: name?.trim() || fallbackEffortLabel(value) }));
}

/** Null for what names no model. */
export function realAcpModel(value: unknown): string | null {
  const model = typeof value === "string" ? value.trim() : "";
  return model && model !== MANAGED_MODEL ? model : null;
}

/** The model that an agent runs, from the surest source to the weakest. */
export function resolveEffectiveAcpModel(sources: {
  /** What the running agent reports. */
  runtimeName?: unknown;
  runtimeId?: unknown;
  /** The user's choice. */
  configured?: unknown;
  /** Where older servers kept that choice. */
  sdkLlm?: unknown;
  providerDefault?: string | null;
}): string | null {
  const { runtimeName, runtimeId, configured, sdkLlm, providerDefault = null } = sources;
  return (
    realAcpModel(runtimeName) ??
    realAcpModel(runtimeId) ??
    realAcpModel(configured) ??
    realAcpModel(sdkLlm) ??
    providerDefault
  );
}

/** Null when no model is named. */
export function resolveAcpModelLabel(
  modelId: string | null | undefined,
  options: readonly AcpModelOption[] = [],
): string | null {
  if (!modelId) return null;
  return options.find(({ id }) => id === modelId)?.label ?? modelId;
}

/** Null when no effort is named. */
export function resolveAcpEffortLabel(
  effort: string | null | undefined,
  choices: readonly AcpEffortChoice[],
): string | null {
  if (!effort) return null;
  return choices.find(({ value }) => value === effort)?.label ?? fallbackEffortLabel(effort);
}

/** What settings or a profile ask of the agent; null leaves it to the agent. */
export function getAcpEffort(source: { acp_effort?: unknown } | null | undefined): string | null {
  const effort = source?.acp_effort;
  return typeof effort === "string" && effort ? effort : null;
}
