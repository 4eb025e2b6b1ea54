/*
 * Starts the stack in the terminal in static mode, building a stale page unless the build is
 * skipped or a static directory is given.
 */
import { buildPageWhenStale } from "./build-page.ts";
import { runInTerminal } from "./dev-with-automation.ts";
import { preferCheckoutPrograms } from "./prefer-checkout-programs.ts";

preferCheckoutPrograms();
await runInTerminal({
  bannerTitle: "Velquin Agent Tavrel",
  defaultStaticMode: true,
  buildStaticFrontend: async (_config, { skipBuild, staticDir }) => {
    if (!skipBuild && !staticDir) await buildPageWhenStale();
  },
});
