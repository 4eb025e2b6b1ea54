import { rename, rm } from "node:fs/promises";
import { join } from "node:path";
import type { Config } from "@react-router/dev/config";
import { compressSite } from "./scripts/compress-site.ts";

/** What only those who build the product need. `npm start` must never take it for the product. */
function getVariant({ BUILD_KIT, WEBUI_MOCK_API }: NodeJS.ProcessEnv): "kit" | "mock" | null {
  if (BUILD_KIT === "1") return "kit";
  return WEBUI_MOCK_API === "true" ? "mock" : null;
}

const variant = getVariant(process.env);

export default {
  appDirectory: "src",
  ssr: false,
  buildDirectory: `.react-router/${variant ?? "build"}`,
  // The router writes the page into a `client` folder; the servers expect `build/index.html`.
  async buildEnd({ reactRouterConfig }) {
    if (variant) return;
    const site = join(reactRouterConfig.buildDirectory, "client");
    await compressSite(site);
    await rm("build", { recursive: true, force: true });
    await rename(site, "build");
  },
  future: {
    v8_middleware: true,
    v8_splitRouteModules: true,
    v8_viteEnvironmentApi: true,
    v8_passThroughRequests: true,
    v8_trailingSlashAwareDataRequests: true,
  },
} satisfies Config;
