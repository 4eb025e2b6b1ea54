import { rename, rm } from "node:fs/promises";
import { join } from "node:path";
import type { Config } from "@react-router/dev/config";
import { compressSite } from "./scripts/compress-site.ts";

// The page that shows the kit is for those who build the product, and no part of it.
const buildsKit = process.env.BUILD_KIT === "1";

export default {
  appDirectory: "src",
  ssr: false,
  buildDirectory: buildsKit ? ".react-router/kit" : ".react-router/build",
  // The router writes the page into a `client` folder; the servers expect `build/index.html`.
  async buildEnd({ reactRouterConfig }) {
    if (buildsKit) return;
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
