/*
 * Puts the service together: it opens the store, then the engine, schedules, filters and git sync,
 * and hands them all to the routes in one context. The order of opening matters, since the engine
 * needs the store, and the schedules and git sync need both. One clock serves the store, the
 * schedules and git sync, so a test that brings its own moves them together. Closing leaves the
 * store until last.
 */
import { join } from "node:path";
import type { DescribedRoute } from "../../server-kit/src/http/describe-api.ts";
import type { Logger } from "../../server-kit/src/http/logger.ts";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import type { Context } from "./context.ts";
import { eventRoute } from "./events/event-route.ts";
import { openFilters } from "./events/open-filters.ts";
import { openGitSync } from "./git-sync/open-git-sync.ts";
import { removeAutomation } from "./remove-automation.ts";
import { automationRoutes } from "./routes/automation-routes.ts";
import { bundleRoutes } from "./routes/bundle-routes.ts";
import { createRoutes } from "./routes/create-routes.ts";
import { draftRoutes } from "./routes/draft-routes.ts";
import { factoryRoutes } from "./routes/factory-routes.ts";
import { keyValueRoutes } from "./routes/key-value-routes.ts";
import { gitSyncRoutes } from "./routes/git-sync-routes.ts";
import { listRoutes } from "./routes/list-routes.ts";
import { pluginSpecRoutes } from "./routes/plugin-spec-routes.ts";
import { serviceRoutes } from "./routes/service-routes.ts";
import { webhookRoutes } from "./routes/webhook-routes.ts";
import type { RunEngine } from "./run-engine.ts";
import { openSchedules, systemClock, type Clock } from "./schedules.ts";
import { openStore, type Store } from "./store/open-store.ts";

type Options = {
  /** The database's file; ":memory:" to keep everything only as long as the process. */
  path: string;
  /**
   * Gets the store already open. If it throws, the store is closed again and the error goes on to
   * the caller.
   */
  openEngine: (store: Store, secrets: SecretBox) => RunEngine;
  secrets: SecretBox;
  log: Logger;
  eventsUrl: Context["eventsUrl"];
  callerOf?: Context["callerOf"];
  clock?: Clock;
  /** Whether git may sync with a repository on this machine. */
  allowsLocalRepositories?: boolean;
  extensionsPath?: string;
};

const SHIPPED_EXTENSIONS = join(import.meta.dirname, "../../extensions");

export type Automations = ReturnType<typeof openAutomations>;

/** The automations of one owner: their schedules fire from now on, and the routes answer for them. */
export function openAutomations(options: Options) {
  const {
    log,
    secrets,
    eventsUrl,
    callerOf = () => null,
    clock = systemClock,
    allowsLocalRepositories = false,
    extensionsPath = SHIPPED_EXTENSIONS,
  } = options;
  const store = openStore(options.path, () => clock.now());
  const engine = openWith(store, () => options.openEngine(store, secrets));
  const schedules = openSchedules({ store, engine, log, clock });
  const filters = openFilters(log);
  const gitSync = openGitSync({
    store,
    secrets,
    clock,
    log,
    path: options.path,
    allowsLocalRepositories,
    // Git sync gets the removal with store and engine already bound, so it needn't be handed the
    // engine itself.
    removeAutomation: (id) => removeAutomation({ store, engine }, id),
    // A sync may have changed the automations, and with them what is due next.
    onSynced: () => schedules.look(),
  });
  const context: Context = {
    store,
    engine,
    schedules,
    filters,
    gitSync,
    secrets,
    extensionsPath,
    clock,
    log,
    eventsUrl,
    callerOf,
  };
  const routes: DescribedRoute[] = [
    ...serviceRoutes(context),
    ...listRoutes(context),
    ...createRoutes(context),
    ...bundleRoutes(context),
    ...draftRoutes(context),
    ...factoryRoutes(context),
    ...keyValueRoutes(context),
    ...pluginSpecRoutes(context),
    ...webhookRoutes(context),
    ...gitSyncRoutes(context),
    eventRoute(context),
    ...engine.routes,
    // Last, since their first segment may be anything.
    ...automationRoutes(context),
  ];
  // Comes after the context and the routes are made, so an error in making them is thrown before
  // this first look.
  schedules.look();
  return {
    routes,
    store,
    // The order counts. The schedules stop first, so that they start no more runs. Git sync
    // follows while the engine is still open, because its removals use it. Filters and engine
    // don't wait for each other, and the store closes after everything that works on it.
    async close(): Promise<void> {
      schedules.close();
      await gitSync.close();
      await Promise.all([filters.close(), engine.close()]);
      store.close();
    },
  };
}

/** Closes the store when it turns out to be damaged. */
function openWith(store: Store, openEngine: () => RunEngine): RunEngine {
  // Nobody else can close the store at this point: openAutomations hasn't returned yet, so its
  // caller has no close to call. This holds for a failing engine as well as for a failing removal
  // of bundles.
  try {
    store.bundles.removeUnused();
    return openEngine();
  } catch (error) {
    store.close();
    throw error;
  }
}
