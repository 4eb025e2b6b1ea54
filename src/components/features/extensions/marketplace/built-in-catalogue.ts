/*
 * Builds one fixed list of catalogue entries when the module loads, from five bundled lists:
 * integrations, skills, plugins, apps and automations. Each list is first mapped to the loose
 * BuiltInEntry shape, and a single last pass through toCatalogueEntry gives all of them the same
 * ids, cleaned texts and install source. No backend is asked, so whether something is installed
 * stays null here and has to be filled in by whoever uses the list.
 */
import type { MarketplaceEntryKind } from "@velquin/agent-server-client";
import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import { APPS_CATALOG, PLUGINS_MARKETPLACE } from "@velquin/extensions/marketplace";
import { SKILLS_CATALOG } from "@velquin/extensions/skills";
import { AUTOMATION_ENTRIES } from "#/manifests/automation-catalogue-entries.ts";
import {
  getRequiredBuiltInIntegrations,
  getRequiredIntegrationIds,
} from "#/utils/automations/automation-catalogue.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { getMcpMarketplaceCatalog } from "#/utils/extensions/mcp-connection-options.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";

const MARKETPLACE = "velquin-extensions";
const SOURCE = "github:Velquin/extensions";

type BuiltInEntry = {
  /**
   * Together with the name this makes the id, as in "skill:house-style@velquin-extensions", so a
   * name has to be unique only within its kind.
   */
  kind: MarketplaceEntryKind;
  name: string;
  title?: string;
  description?: unknown;
  tags: readonly unknown[];
  /**
   * Integrations set it when at least one of their connection options has the stdio transport.
   * Skills never set it, and the other kinds always do.
   */
  runs_code: boolean;
  /** Its folder in the repository of the catalogue. */
  path?: string;
  manifest?: object;
  version?: unknown;
  /**
   * Only automations fill this: ids of required integrations first, then the required built-in
   * ones.
   */
  requires?: string[];
};

/**
 * Turns whatever isn't a filled text into null, because the package data types description and
 * version loosely.
 */
const textOrNull = (value: unknown): string | null => (isFilledText(value) ? value : null);

/**
 * Tags that aren't filled texts are dropped before lowercasing, and the Set comes last so that
 * "Git" and "git" end as one tag. A leading "./" is cut from the path: "./plugins/release-notes"
 * becomes "plugins/release-notes". Without a path, as for integrations and automations, the
 * install source is null. The manifest is copied one level deep, so its nested values are still
 * those of the package.
 */
function toCatalogueEntry(entry: BuiltInEntry): CatalogueEntry {
  const { kind, name, title = name, runs_code, path, manifest, requires = [] } = entry;
  return {
    id: `${kind}:${name}@${MARKETPLACE}`,
    kind,
    name,
    title,
    description: textOrNull(entry.description),
    tags: [...new Set(entry.tags.filter(isFilledText).map((tag) => tag.toLowerCase()))],
    marketplace: MARKETPLACE,
    runs_code,
    requires,
    version: textOrNull(entry.version),
    install_source: path
      ? { source: SOURCE, ref: null, repo_path: path.replace(/^\.\//, "") }
      : null,
    manifest: manifest ? { ...manifest } : null,
    install_state: null,
    installed_from: null,
    installed: null,
  };
}

/** What comes with the page, for backends that keep no marketplaces. */
export const BUILT_IN_CATALOGUE: readonly CatalogueEntry[] = [
  ...getMcpMarketplaceCatalog(INTEGRATION_CATALOG).map((entry): BuiltInEntry => ({
    kind: "mcp",
    name: entry.id,
    title: entry.name,
    description: entry.description,
    tags: [...(entry.categories ?? []), ...(entry.keywords ?? [])],
    runs_code: entry.connectionOptions.some(({ transport }) => transport?.kind === "stdio"),
    manifest: entry,
  })),
  ...SKILLS_CATALOG.map(({ name, description, category }): BuiltInEntry => ({
    kind: "skill",
    name,
    description,
    tags: [category],
    runs_code: false,
    path: `skills/${name}`,
  })),
  ...PLUGINS_MARKETPLACE.plugins
    // The others live in repositories of their own.
    .filter(({ source }) => source.startsWith("./plugins/"))
    .map(({ name, description, category, keywords = [], source }): BuiltInEntry => ({
      kind: "plugin",
      name,
      description,
      tags: [category, ...keywords],
      runs_code: true,
      path: source,
    })),
  ...APPS_CATALOG.map((app): BuiltInEntry => ({
    kind: "app",
    name: app.id,
    title: app.name,
    description: app.description,
    tags: app.beta ? ["beta"] : [],
    runs_code: true,
    path: app.source,
    manifest: app,
  })),
  ...AUTOMATION_ENTRIES.map((automation): BuiltInEntry => ({
    kind: "automation",
    name: automation.id,
    title: automation.name,
    description: automation.description,
    tags: [automation.category],
    runs_code: true,
    version: automation.version,
    requires: [
      ...getRequiredIntegrationIds(automation),
      ...getRequiredBuiltInIntegrations(automation),
    ],
    manifest: automation,
  })),
].map(toCatalogueEntry);
