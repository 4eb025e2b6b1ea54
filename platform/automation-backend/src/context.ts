/*
 * Holds what route handlers share: one object with the store, the engine and the other services,
 * the prefix of their paths, and two helpers. One helper turns an unknown id into a 404 answer,
 * the other turns the query of a request into bounds for a page.
 */
import type { Logger } from "../../server-kit/src/http/logger.ts";
import { limitOf } from "../../server-kit/src/http/page-from.ts";
import { ApiError, type ApiRequest } from "../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import type { Caller } from "./build-automation.ts";
import type { Filters } from "./events/open-filters.ts";
import type { GitSyncer } from "./git-sync/open-git-sync.ts";
import type { RunEngine } from "./run-engine.ts";
import type { Clock, Schedules } from "./schedules.ts";
import type { Automation } from "./store/automation.ts";
import type { Store } from "./store/open-store.ts";

/** What the routes work with. */
export type Context = {
  store: Store;
  engine: RunEngine;
  schedules: Schedules;
  filters: Filters;
  gitSync: GitSyncer;
  secrets: SecretBox;
  /** The extensions package that is here. */
  extensionsPath: string;
  clock: Clock;
  log: Logger;
  /** Where senders deliver the events of a source. */
  eventsUrl: (source: string) => string;
  callerOf: (request: ApiRequest) => Caller;
};

export const API_PREFIX = "/api/automation";

/**
 * Throws instead of returning nothing, so callers can use the result without a check of their own.
 */
export function findAutomation({ store }: Context, id = ""): Automation {
  const automation = store.automations.find(id);
  if (!automation) throw new ApiError(404, "Automation not found");
  return automation;
}

/** No page needs more, and each takes its time. */
const MAX_PAGE = 1000;

/**
 * An offset that is negative or no number counts as 0, and 2.7 becomes 2.
 */
export function pageOf({ query }: ApiRequest): [limit: number, offset: number] {
  const offset = Number(query.get("offset") ?? 0);
  return [Math.min(limitOf(query, 50), MAX_PAGE), offset > 0 ? Math.floor(offset) : 0];
}
