import { rename, rm } from "node:fs/promises";
import { join } from "node:path";
import type { Config } from "@react-router/dev/config";

export default {
  appDirectory: "src",
  ssr: false,
  buildDirectory: ".react-router/build",
  // The router writes the page into a `client` folder; the servers expect `build/index.html`.
  async buildEnd({ reactRouterConfig }) {
    await rm("build", { recursive: true, force: true });
    await rename(join(reactRouterConfig.buildDirectory, "client"), "build");
  },
  future: {
    v8_middleware: true,
    v8_splitRouteModules: true,
    v8_viteEnvironmentApi: true,
    v8_passThroughRequests: true,
    v8_trailingSlashAwareDataRequests: true,
  },
} satisfies Config;
