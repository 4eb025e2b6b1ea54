import { useIsMutating } from "@tanstack/react-query";
import { type PluginReference, pluginReferenceKey } from "#/utils/extensions/plugin-reference.ts";
import { extensionChangeKey, type ExtensionKind } from "./use-extension-change.ts";

type Extension = Partial<PluginReference> & { name: string };

/** What changes are told: the name of one, or where to install it from. */
type Change = string | { name: string } | Omit<PluginReference, "name">;

function isAbout(change: Change, { name, source = "", ref, repo_path }: Extension): boolean {
  if (typeof change === "string") return change === name;
  if ("name" in change) return change.name === name;
  return pluginReferenceKey(change) === pluginReferenceKey({ source, ref, repo_path });
}

/** Whether a plugin or an app is being changed just now, wherever the user has begun that. */
export const useIsExtensionBusy = (kind: ExtensionKind, extension: Extension): boolean =>
  useIsMutating({
    mutationKey: extensionChangeKey(kind),
    predicate: ({ state }) => isAbout(state.variables as Change, extension),
  }) > 0;
