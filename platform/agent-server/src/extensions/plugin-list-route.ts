/*
 * Answers which plugins the extensions package offers and marks the installed ones. The offers are
 * read for each request; a plugin inside the package is described from its files, one that lies
 * elsewhere only from its listing.
 */
import { join } from "node:path";
import type { PluginsMarketplace } from "@velquin/agent-server-client";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import { EXTENSIONS_SOURCE } from "../../../server-kit/src/sources/locate-source.ts";
import { readMarketplace } from "./read-marketplace.ts";
import { readPlugin } from "./read-plugin.ts";

/** The plugins that the extensions package knows of. */
export function pluginListRoute(
  extensionsPath: string | null,
  listInstalled: () => { name: string }[],
): Route {
  return jsonRoute("GET", "/api/plugins/marketplace", async (): Promise<PluginsMarketplace> => {
    if (!extensionsPath) return { plugins: [] };
    const { offers } = await readMarketplace(extensionsPath);
    // Only the name counts, so a plugin installed under it from another place is marked as well.
    const installed = new Set(listInstalled().map(({ name }) => name));
    const plugins = offers.map(async ({ kind, name, description, from }) => {
      if (kind !== "plugin" || !from) return [];
      const plugin = {
        name,
        description: description ?? "",
        source: from.source ?? EXTENSIONS_SOURCE,
        ref: from.ref ?? null,
        repo_path: from.repo_path ?? null,
        installed: installed.has(name),
      };
      // Its files aren't in the package, so there is no path to give and no skills to read. The
      // lists returned here are of one or none, and flat joins them.
      if (from.source !== undefined) return [plugin];
      const path = join(extensionsPath, from.repo_path ?? "");
      const { skills, files } = await readPlugin(path, name);
      return [{ ...plugin, path, skills, files }];
    });
    return { plugins: (await Promise.all(plugins)).flat() };
  });
}
