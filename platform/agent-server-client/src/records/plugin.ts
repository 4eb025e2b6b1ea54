/**
 * Records for plugins as they are installed, offered by a marketplace or found in local folders,
 * with the requests to install and load them. All three kinds list their skills in the same shape.
 */
export type PluginSkill = { name: string; description: string };

export type InstalledPlugin = {
  name: string;
  enabled: boolean;
  /**
   * From here to `install_path` a value can be absent or null, so a reader has to expect both.
   */
  description?: string | null;
  source?: string | null;
  resolved_ref?: string | null;
  repo_path?: string | null;
  version?: string | null;
  install_path?: string | null;
  skills?: PluginSkill[];
  /** Relative to `install_path`. */
  files?: string[];
};

export type InstallPluginRequest = {
  source: string;
  ref?: string | null;
  repo_path?: string | null;
};

export type InstalledPlugins = { plugins: InstalledPlugin[] };

export type MarketplacePlugin = {
  name: string;
  description: string;
  source: string;
  installed: boolean;
  ref?: string | null;
  repo_path?: string | null;
  path?: string | null;
  skills?: PluginSkill[];
  files?: string[];
};

/**
 * `plugins` is there even when `disabled` is set, so an empty list alone doesn't tell why nothing
 * is offered.
 */
export type PluginsMarketplace = { plugins: MarketplacePlugin[]; disabled?: boolean };

/** A plugin that lies in one of the folders which the agent reads by itself. */
export type LocalPlugin = {
  name: string;
  description?: string | null;
  version?: string | null;
  path?: string | null;
  skills?: PluginSkill[];
  files?: string[];
};

export type LocalPlugins = { plugins: LocalPlugin[] };

export type LoadPluginsRequest = { load_user: boolean; load_project: boolean };
