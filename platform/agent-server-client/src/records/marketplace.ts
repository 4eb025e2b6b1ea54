import type { McpServerEntry } from "./mcp.ts";

export type Marketplace = {
  name: string;
  /** One that belongs to the whole installation can't be changed or removed. */
  scope: "instance" | "personal";
  source: string | null;
  ref: string | null;
  resolved_ref: string | null;
  last_refreshed_at: string | null;
  is_default: boolean;
  /** The secret that opens a private repository. */
  token_secret: string | null;
  /** Whatever runs code installs only from a trusted one. */
  trusted: boolean;
  error_count: number;
};

export type AddMarketplaceRequest = {
  source: string;
  /** Taken from the repository when absent. */
  name?: string;
  ref: string | null;
  repo_path: string | null;
  trusted: boolean;
  token_secret: string | null;
};

export type UpdateMarketplaceRequest = { trusted: boolean };

export type MarketplaceEntryKind = "mcp" | "skill" | "plugin" | "app" | "automation";

export type MarketplaceCatalogEntry = {
  /** Unique over all marketplaces. */
  id: string;
  kind: MarketplaceEntryKind;
  name: string;
  title: string;
  description: string | null;
  tags: string[];
  marketplace: string;
  runs_code: boolean;
  /** Integrations that it needs. */
  requires: string[];
  version: string | null;
  install_source: { source: string; ref: string | null; repo_path: string | null } | null;
  /** An integration for "mcp", a template for "automation". */
  manifest: Record<string, unknown> | null;
  /** "installed", "other_source" or another word of the server; null when it isn't installed. */
  install_state: string | null;
  installed_from: string | null;
};

export type MarketplaceCatalogError = {
  marketplace: string;
  entry: string | null;
  kind: string | null;
  message: string;
};

export type MarketplaceCatalog = {
  entries: MarketplaceCatalogEntry[];
  errors: MarketplaceCatalogError[];
};

export type InstallMarketplaceEntryRequest =
  | { kind: "skill" | "plugin" | "app"; name: string; force: boolean }
  | { kind: "mcp"; name: string; settings_key: string; mcp_server: McpServerEntry };
