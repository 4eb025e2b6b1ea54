/*
 * Keeps the worklogs of factories: automations write into them and clients read them page by page.
 * logRun turns a run into an entry and puts it at the front of the factory's default worklog,
 * which it creates if need be. worklogRoutes lists the worklogs with counts in place of entries,
 * and serves the entries of one worklog with a cursor. Both work on state.worklogs, keyed by
 * factory id, and the reading side relies on the newest entry standing first.
 */
import type { Automation } from "../../automation-backend/src/store/automation.ts";
import type { Run } from "../../automation-backend/src/store/run.ts";
import { limitOf } from "../../server-kit/src/http/page-from.ts";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { ApiError, type ApiRequest, type Route } from "../../server-kit/src/http/route.ts";
import { isRecord } from "../../server-kit/src/json/is-record.ts";
import type { CloudState, Worklog, WorklogEntry } from "./cloud-state.ts";

const isJson = ({ content_type }: WorklogEntry) => content_type === "json";

const BASE = "/api/organizations/:org/factories/:factory/worklogs";

/** For the factories that the organisation of the request has. */
export function worklogRoutes(state: CloudState, hasFactory: (id: string) => boolean): Route[] {
  // Both routes go through here, so the check that the factory belongs to the organisation comes
  // before any worklog is read. A factory without worklogs gives an empty list, and reading
  // doesn't create one in the state.
  function worklogsOf({ params: { factory = "" } }: ApiRequest): Worklog[] {
    if (!hasFactory(factory)) throw new ApiError(404, "Factory not found");
    return state.worklogs[factory] ?? [];
  }
  return [
    jsonRoute("GET", BASE, (request) => ({
      items: worklogsOf(request).map(({ entries, ...worklog }) => ({
        ...worklog,
        entry_count: entries.length,
        json_entry_count: entries.filter(isJson).length,
        last_entry_at: entries[0]?.created_at ?? null,
      })),
    })),
    jsonRoute("GET", `${BASE}/:slug/entries`, (request) => {
      const { params, query } = request;
      // Searches only within the factory of the path, so the same slug may exist in several
      // factories.
      const worklog = worklogsOf(request).find(({ slug }) => slug === params.slug);
      if (!worklog) throw new ApiError(404, "Worklog not found");
      const wanted = query.get("content_type");
      // Without content_type in the query, all entries pass. The filter runs before the paging, so
      // cursor, limit and has_more refer to the filtered list, and a client should keep the same
      // filter from page to page.
      const entries = worklog.entries.filter((entry) => !wanted || entry.content_type === wanted);
      // Starts just after the entry that the cursor names. With entries e5, e4, e3 and before=e4
      // the index is 1, so the page starts at 2, with e3. Without a cursor, or with one that isn't
      // found, findIndex gives -1 and the page starts at 0.
      const start = entries.findIndex(({ id }) => id === query.get("before")) + 1;
      const items = entries.slice(start, start + limitOf(query, 20));
      // With 45 entries and pages of 20, the first page gives 0 + 20 < 45, so there is more; the
      // third gives 40 + 5 < 45, which is false.
      const has_more = start + items.length < entries.length;
      // The cursor is the id of the last entry sent, which the client passes back as before. Using
      // an id rather than a position keeps pages steady while new entries arrive at the front.
      return { items, has_more, next_cursor: has_more ? items.at(-1)?.id : null };
    }),
  ];
}

/** Lets an automation write down what has come of its run. */
export function logRun(state: CloudState, { name, factory_id }: Automation, run: Run): void {
  // An automation that belongs to no factory has no worklog to write to.
  if (!factory_id) return;
  const { finishResponse } = run.details ?? {};
  // The response has no fixed shape, so it is checked to be a record here, and the summary to be a
  // string below, before its text is used.
  const summary = isRecord(finishResponse) ? finishResponse.outcome_summary : null;
  // The body is the error if there is one, else a summary that isn't empty, else the bare status.
  // A run without completedAt is dated by its creation. The entry shares the run's id, which also
  // serves as its paging cursor.
  const entry: WorklogEntry = {
    id: run.id,
    author: { kind: "automation", name },
    created_at: run.completedAt ?? run.createdAt,
    content_type: "markdown",
    body: run.error || (typeof summary === "string" && summary) || run.status,
  };
  // Creates the factory's list on its first entry and keeps it in the state, so the push below
  // isn't lost.
  const worklogs = (state.worklogs[factory_id] ??= []);
  const worklog = worklogs.find(({ is_default }) => is_default);
  // Put in front, because the listing takes last_entry_at from the first entry and the paging runs
  // from new to old.
  if (worklog) worklog.entries.unshift(entry);
  else worklogs.push({ slug: "worklog", name: "Worklog", is_default: true, entries: [entry] });
}
