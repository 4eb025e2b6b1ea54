import type {
  InstalledPlugin,
  LocalPlugin,
  MarketplacePlugin,
  PluginSkill,
} from "@velquin/agent-server-client";
import { pluginMatchesQuery } from "#/components/blocks/plugins/plugin-selection.ts";

/** Where a plugin stands: installed, in the user's own folders, or there to be installed. */
export type PluginStatus = "installed" | "local" | "available";

/** A plugin, whichever of the lists know of it. */
export type PluginRow = {
  name: string;
  status: PluginStatus;
  /** Of an installed one. */
  enabled: boolean;
  description?: string | null;
  source?: string;
  ref?: string | null;
  repo_path?: string | null;
  version?: string | null;
  /** The folder that the files lie in. */
  path?: string | null;
  skills?: PluginSkill[];
  files?: string[];
};

type PluginLists = {
  catalog: MarketplacePlugin[];
  installed: InstalledPlugin[];
  local: LocalPlugin[];
};

const STATUS_ORDER: PluginStatus[] = ["installed", "local", "available"];

const { compare } = new Intl.Collator();

/** What the installed copy doesn't tell, the catalogue may. */
function toInstalledRow(plugin: InstalledPlugin, known: PluginRow | undefined): PluginRow {
  const { name, enabled, description, version, source, skills, files } = plugin;
  return {
    ...known,
    name,
    status: "installed",
    enabled,
    version,
    description: known?.description || description,
    // Another plugin of this name may stand in the catalogue, and its folder isn't one of this source.
    ...(source && { source, ref: plugin.resolved_ref, repo_path: plugin.repo_path }),
    ...((skills || files) && { path: plugin.install_path, skills, files }),
  };
}

/** All plugins, each once: the user's own first, then those that he can install. */
export function buildPluginRows({ catalog, installed, local }: PluginLists): PluginRow[] {
  const rows = new Map<string, PluginRow>();
  for (const { installed: isInstalled, ...plugin } of catalog) {
    const status = isInstalled ? "installed" : "available";
    rows.set(plugin.name, { ...plugin, status, enabled: false });
  }
  for (const plugin of installed) {
    rows.set(plugin.name, toInstalledRow(plugin, rows.get(plugin.name)));
  }
  for (const plugin of local) {
    if (rows.has(plugin.name)) continue;
    rows.set(plugin.name, { ...plugin, status: "local", enabled: false });
  }
  return [...rows.values()].toSorted(
    (one, other) =>
      STATUS_ORDER.indexOf(one.status) - STATUS_ORDER.indexOf(other.status) ||
      compare(one.name, other.name),
  );
}

export const filterPluginRows = (
  rows: PluginRow[],
  status: PluginStatus | "all",
  query: string,
): PluginRow[] =>
  rows.filter(
    (row) => (status === "all" || row.status === status) && pluginMatchesQuery(row, query),
  );
