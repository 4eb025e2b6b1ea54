import type { LaunchPlugin } from "#/types/app-conversation.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import type { PluginSchemaField } from "#/utils/extensions/read-plugin-preflight.ts";

/** A box that nobody has ticked says no. */
const startOf = ({ defaultValue, type, choices }: PluginSchemaField) =>
  defaultValue ?? (type === "boolean" && !choices ? false : undefined);

/** What a program needs, with its own values where the link and the user have chosen none. */
export function fillInDefaults(plugin: LaunchPlugin, fields: PluginSchemaField[]): LaunchPlugin {
  const offered = fields.filter((field) => field.isRequired || field.defaultValue !== undefined);
  if (offered.length === 0) return plugin;
  const defaults = Object.fromEntries(offered.map((field) => [field.key, startOf(field)]));
  const given = Object.entries(isRecord(plugin.parameters) ? plugin.parameters : {}).filter(
    // One that the user has emptied is undefined, and stays so.
    ([key, value]) => value !== null || !Object.hasOwn(defaults, key),
  );
  return { ...plugin, parameters: { ...defaults, ...Object.fromEntries(given) } };
}
