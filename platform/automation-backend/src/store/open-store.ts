import { keepAutomations } from "./keep-automations.ts";
import { keepBundles } from "./keep-bundles.ts";
import { keepDrafts } from "./keep-drafts.ts";
import { keepFactories } from "./keep-factories.ts";
import { keepKeyValues } from "./keep-key-values.ts";
import { keepGitSync } from "./keep-git-sync.ts";
import { keepRuns } from "./keep-runs.ts";
import { keepWebhooks } from "./keep-webhooks.ts";
import { openDatabase } from "./open-database.ts";
import { VERSIONS } from "./schema.ts";

export type Store = ReturnType<typeof openStore>;

/** Everything that has to outlive the process. ":memory:" as the path keeps it only as long. */
export function openStore(path: string, now = () => new Date()) {
  const database = openDatabase(path, VERSIONS);
  return {
    automations: keepAutomations(database, now),
    runs: keepRuns(database, now),
    bundles: keepBundles(database, now),
    drafts: keepDrafts(database),
    factories: keepFactories(database),
    keyValues: keepKeyValues(database, now),
    webhooks: keepWebhooks(database, now),
    gitSync: keepGitSync(database),
    /** What is written within is written whole, or not at all. */
    atOnce: <Result>(work: () => Result) => database.atOnce(work),
    close: () => database.close(),
  };
}
