/*
 * Brings the repositories and plugins of an automation into one shape, whether they were recorded
 * in its preset metadata or in the older single repository fields. Malformed entries are skipped
 * instead of failing the whole automation.
 */
import type { Automation, RepositorySource } from "#/types/automation.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isRecord } from "#/utils/data/is-record.ts";

const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

/**
 * Blank text counts as absent, but other text is returned untrimmed.
 */
const filledText = (value: unknown): string | undefined =>
  typeof value === "string" && value.trim() !== "" ? value : undefined;

export function readAutomationRepositories(value: unknown): RepositorySource[] {
  return recordsOf(value).flatMap(({ url: address, ref, provider }) => {
    const url = filledText(address);
    if (!url) return [];
    return [dropUndefined({ url, ref: filledText(ref), provider: filledText(provider) })];
  });
}

function readLegacyRepository({ repository, branch }: Automation): RepositorySource[] {
  if (!repository) return [];
  // An empty branch becomes undefined, so it isn't passed on as a ref.
  return [dropUndefined({ url: repository, ref: branch || undefined })];
}

/** Puts repositories and plugins in their own fields, wherever the backend has recorded them. */
export function withPresetSources(automation: Automation): Automation {
  const metadata = isRecord(automation.preset_metadata) ? automation.preset_metadata : {};
  const preset = readAutomationRepositories(metadata.repos);
  // The older fields count just when no usable preset repository is left; the two are never
  // merged.
  const repositories = preset.length > 0 ? preset : readLegacyRepository(automation);
  const plugins = recordsOf(metadata.plugins).flatMap(({ source }) => filledText(source) ?? []);
  // Spreading `false` adds nothing, so an empty result leaves the automation's own fields
  // untouched.
  return {
    ...automation,
    ...(repositories.length > 0 && { repositories }),
    ...(plugins.length > 0 && { plugins }),
  };
}
