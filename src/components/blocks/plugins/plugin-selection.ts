/*
 * Holds the picker's rules for membership, toggling and search as pure functions that leave their
 * arguments unchanged.
 */
import type { LocalPlugin } from "@velquin/agent-server-client";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import { type PluginReference, pluginReferenceKey } from "#/utils/extensions/plugin-reference.ts";

export function isPluginSelected(
  selection: readonly LaunchPlugin[],
  plugin: PluginReference,
): boolean {
  const key = pluginReferenceKey(plugin);
  return selection.some((selected) => pluginReferenceKey(selected) === key);
}

/** Adds the plugin at the end, or takes it out. */
export function togglePluginSelection(
  selection: readonly LaunchPlugin[],
  plugin: PluginReference,
): LaunchPlugin[] {
  const key = pluginReferenceKey(plugin);
  const others = selection.filter((selected) => pluginReferenceKey(selected) !== key);
  // Something was filtered out, so the plugin was selected and this is the removal. Any duplicates
  // of it go too.
  if (others.length < selection.length) return others;
  const { source, ref, repo_path } = plugin;
  // Keeps only what identifies the plugin. With ref "v1" and a null `repo_path`, the entry has
  // just `source` and `ref`; name and description are dropped.
  return [...others, { source, ...(ref && { ref }), ...(repo_path && { repo_path }) }];
}

type SearchedPlugin = Partial<PluginReference & Pick<LocalPlugin, "description">>;

export function pluginMatchesQuery(plugin: SearchedPlugin, query: string): boolean {
  const wanted = query.trim().toLowerCase();
  const { name, description, source, repo_path, ref } = plugin;
  // Each field is searched by itself, so a query can't match across two of them. Missing fields
  // count as no match.
  return [name, description, source, repo_path, ref].some((text) =>
    text?.toLowerCase().includes(wanted),
  );
}
