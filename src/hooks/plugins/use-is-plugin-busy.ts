import type { InstallPluginRequest } from "@velquin/agent-server-client";
import { useIsMutating } from "@tanstack/react-query";
import { type PluginReference, pluginReferenceKey } from "#/utils/extensions/plugin-reference.ts";
import { PLUGIN_CHANGE_MUTATION_KEY } from "./use-plugin-change.ts";

/** What the changes of plugins are told: the name of one, or where to install it from. */
type Change = string | { name: string } | InstallPluginRequest;

type Plugin = Partial<PluginReference> & { name: string };

function isAbout(change: Change, { name, source = "", ref, repo_path }: Plugin): boolean {
  if (typeof change === "string") return change === name;
  if ("name" in change) return change.name === name;
  return pluginReferenceKey(change) === pluginReferenceKey({ source, ref, repo_path });
}

/** Whether a plugin is being changed just now, wherever the user has begun that. */
export const useIsPluginBusy = (plugin: Plugin): boolean =>
  useIsMutating({
    mutationKey: PLUGIN_CHANGE_MUTATION_KEY,
    predicate: ({ state }) => isAbout(state.variables as Change, plugin),
  }) > 0;
