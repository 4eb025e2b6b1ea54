import type { WantedSource } from "./open-installations.ts";

/** Without the secrets that the source may hold. */
export type InstalledFrom = { name: string; source: string; repo_path: string | null };

/** Installs the things of one kind, each in the place of the one of its name. */
export type Installer = {
  list(): InstalledFrom[];
  install(wanted: WantedSource & { name: string }, signal: AbortSignal): Promise<unknown>;
};

/** Those in the settings. */
export type McpServers = {
  list(): Record<string, Record<string, unknown>>;
  /** Throws for one that can't be, and when there is another one of this key. */
  add(key: string, server: Record<string, unknown>): void;
};
