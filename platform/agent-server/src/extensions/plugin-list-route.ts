import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { PluginsMarketplace } from "@velquin/agent-server-client";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import { EXTENSIONS_SOURCE } from "./locate-source.ts";

const Catalogue = z.object({
  PLUGINS_MARKETPLACE: z.object({
    plugins: z.array(
      z.object({ name: z.string(), source: z.string(), description: z.string().default("") }),
    ),
  }),
});

/** The plugins that the extensions package knows of. */
export function pluginListRoute(
  extensionsPath: string | null,
  listInstalled: () => { name: string }[],
): Route {
  return jsonRoute("GET", "/api/plugins/marketplace", async (): Promise<PluginsMarketplace> => {
    if (!extensionsPath) return { plugins: [] };
    const file = pathToFileURL(join(extensionsPath, "marketplace.js")).href;
    const { PLUGINS_MARKETPLACE } = Catalogue.parse(await import(file));
    const installed = new Set(listInstalled().map(({ name }) => name));
    return {
      plugins: PLUGINS_MARKETPLACE.plugins.map(({ source, ...plugin }) => ({
        ...plugin,
        ...(source.startsWith("./")
          ? {
              source: EXTENSIONS_SOURCE,
              repo_path: source.slice(2),
              path: join(extensionsPath, source),
            }
          : { source }),
        installed: installed.has(plugin.name),
      })),
    };
  });
}
