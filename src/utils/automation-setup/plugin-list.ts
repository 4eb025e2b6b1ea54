import { isRecord } from "#/utils/data/is-record.ts";
import { parseStoredJson } from "#/utils/browser/browser-storage.ts";
import type { AutomationFormFields } from "./form-fields.ts";

export type PluginListEntry = { source: string; ref: string };

/** What a row gets that the user adds. */
export const DEFAULT_PLUGIN_REF = "main";

const toText = (value: unknown) => (typeof value === "string" ? value : "");

export function parsePluginList(text: string): PluginListEntry[] {
  const rows = parseStoredJson(text);
  return (Array.isArray(rows) ? rows : [])
    .filter(isRecord)
    .map(({ source, ref }) => ({ source: toText(source), ref: toText(ref) }));
}

export const serializePluginList = (rows: readonly PluginListEntry[]): string =>
  JSON.stringify(rows.map(({ source, ref }) => ({ source, ref })));

/** The first row has fields of its own, which an agent can write, and which count when they differ. */
function overrideFirstPlugin(
  rows: PluginListEntry[],
  { pluginSource, pluginRef }: AutomationFormFields,
): PluginListEntry[] {
  const [first, ...others] = rows;
  if (!first && !pluginSource && !pluginRef) return [];
  const { source, ref } = first ?? { source: "", ref: "" };
  return [{ source: pluginSource ?? source, ref: pluginRef ?? ref }, ...others];
}

/** The rows that fields stand for; older records know sources alone. */
export function resolvePluginList(
  fields: AutomationFormFields,
  sources: readonly string[] = [],
): PluginListEntry[] {
  const { pluginList, pluginSource = sources[0] ?? "", pluginRef = "" } = fields;
  if (pluginList !== undefined) return overrideFirstPlugin(parsePluginList(pluginList), fields);
  if (sources.length > 1) {
    return overrideFirstPlugin(
      sources.map((source) => ({ source, ref: "" })),
      fields,
    );
  }
  return pluginSource || pluginRef ? [{ source: pluginSource, ref: pluginRef }] : [];
}
