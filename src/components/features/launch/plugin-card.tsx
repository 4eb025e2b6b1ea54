/*
 * Shows a plugin as a list item that cannot be edited: its name, where it comes from and, if it
 * has parameters, their raw JSON. It renders an li, so it belongs inside a list.
 */
import { RevealedBlock } from "#/components/shared/revealed-block.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import { getPluginDisplayName } from "#/utils/extensions/plugin-reference.ts";
import { hasPluginParameters } from "#/utils/extensions/has-plugin-parameters.ts";
import { getPluginSourceLabel } from "./get-plugin-source-label.ts";

/** A plugin for which the link brings no values that could be changed. */
export function PluginCard({ plugin }: { plugin: LaunchPlugin }) {
  const { source, ref, repo_path, parameters } = plugin;
  // Missing parts are falsy and are filtered out before joining. Source "github:acme/tools" with
  // path "skills" and ref "v1" reads "acme/tools / skills @ v1".
  const origin = [getPluginSourceLabel(source), repo_path && `/ ${repo_path}`, ref && `@ ${ref}`];
  return (
    <li className="border-border rounded-lg border p-3 text-sm wrap-anywhere whitespace-pre-wrap">
      <p className="font-medium">
        <RevealedText>{getPluginDisplayName(plugin)}</RevealedText>
      </p>
      <p className="text-muted text-xs">
        <RevealedText>{origin.filter(Boolean).join(" ")}</RevealedText>
      </p>
      {hasPluginParameters([plugin]) && <RevealedBlock>{JSON.stringify(parameters)}</RevealedBlock>}
    </li>
  );
}
