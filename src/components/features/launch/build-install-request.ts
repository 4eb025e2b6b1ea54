/*
 * Turns one plugin from a link, with what its preflight found and a schedule if there is one, into
 * the request that creates an automation. Parameters that were left empty are dropped, and the
 * name and version fall back to the source and the ref when there is no preflight.
 */
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import type { CronTrigger, PluginSpecRequest } from "#/types/automation.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import type { PluginPreflight } from "#/utils/extensions/read-plugin-preflight.ts";

function getNameFromSource(source: string): string {
  const path = source
    .replace(/^github:/, "")
    .replace(/^https?:\/\/github\.com\//i, "")
    .replace(/\.git$/, "");
  const [owner, ...others] = path.split("/");
  // For "github:acme/tools" the rest is ["tools"], which gives "tools (acme)". Without a slash the
  // owner is the name, and a trailing slash leaves it empty, so the whole source is returned.
  const name = others.at(-1) ?? owner;
  if (!name) return source;
  return others.length > 0 ? `${name} (${owner})` : name;
}

/** An emptied field stands for no value. */
export const isEmptyValue = (value: unknown): boolean => value == null || value === "";

/** The automation that runs a plugin's program. The same plugin is installed once. */
export function buildInstallRequest(
  { source, ref, repo_path, parameters }: LaunchPlugin,
  preflight: PluginPreflight | null,
  trigger: CronTrigger | null,
): PluginSpecRequest {
  return {
    name: preflight?.name ?? getNameFromSource(source),
    plugin: { source, ref, repo_path },
    ...(isRecord(parameters) && {
      config: Object.fromEntries(
        Object.entries(parameters).filter(([, value]) => !isEmptyValue(value)),
      ),
    }),
    trigger,
    template: {
      id: `plugin-spec:${source}|${repo_path ?? ""}|${ref ?? ""}`,
      version: preflight?.resolvedRef || ref || "unresolved",
    },
    enabled: true,
  };
}
