import type { ToolCatalogEntry } from "@velquin/agent-server-client";
import type { ProfileScopeItem } from "#/components/shared/inputs/profile-scope-list.tsx";
import type { AgentSettingsState } from "./agent-settings-state.ts";
import { useToolCatalog } from "./use-tool-catalog.ts";

export type ToolChoice = {
  /** The server's standard tools. */
  standard: ProfileScopeItem[];
  /** What can be chosen, and what the profile has already. */
  selectable: ProfileScopeItem[];
  /** Of the selectable ones, those that the agent gets by the user's choice. */
  selected: string[];
  isLoaded: boolean;
  hasFailed: boolean;
  retry: () => void;
};

const NO_TOOLS: ToolCatalogEntry[] = [];

export function useToolChoice(
  { names }: AgentSettingsState["tools"],
  loadedNames: string[],
  { enabled }: { enabled: boolean },
): ToolChoice {
  const { data: catalog, isError, refetch } = useToolCatalog({ enabled });
  const tools = catalog ?? NO_TOOLS;
  const standard = tools.filter(({ in_default_set, usable }) => in_default_set && usable);
  const offered = tools.filter(({ user_selectable, usable }) => user_selectable && usable);
  const kept = loadedNames
    .filter((name) => !offered.some((tool) => tool.name === name))
    .map((name) => ({ name, ...tools.find((tool) => tool.name === name) }));
  return {
    standard,
    selectable: [...offered, ...kept],
    // A choice begins with what the agent had without one.
    selected: names ?? standard.filter((tool) => offered.includes(tool)).map((tool) => tool.name),
    isLoaded: catalog !== undefined,
    hasFailed: isError && !catalog,
    retry: () => void refetch(),
  };
}
