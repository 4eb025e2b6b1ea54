import { expect, it } from "vitest";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { summarizeAutomationRuns } from "#/utils/automations/run-summary.ts";
import {
  type AutomationListFilters,
  filterAutomations,
  NO_FILTERS,
  sortAutomations,
} from "./automation-filters.ts";
import { getOverviewTileValue } from "./get-overview-tile-value.ts";

const make = (id: string, fields: Partial<Automation>) =>
  ({ id, name: id, enabled: true, trigger: { type: "cron" }, ...fields }) as Automation;
const summarize = (total: number, ...runs: Partial<AutomationRun>[]) => ({
  summary: summarizeAutomationRuns({ runs: runs as AutomationRun[], total }),
  isLoading: false,
  isError: false,
});

const automations = [
  make("never", { prompt: "Count FILES", user_id: "me" }),
  make("failing", { repositories: [{ url: "acme/app" }], user_id: "you", tags: ["ci"] }),
  make("off", { enabled: false, trigger: { type: "event", source: "github" }, user_id: "me" }),
  make("blocked", { run_as_kind: "service", user_id: "me" }),
  make("unread", { last_triggered_at: "2026-03-01T00:00:00Z" }),
];
const finished = { started_at: "2026-01-01T00:00:00Z", completed_at: "2026-01-01T00:01:00Z" };
const states = new Map([
  ["never", summarize(0)],
  ["failing", summarize(7, { ...finished, status: "FAILED" })],
  ["off", summarize(9, { ...finished, status: "FAILED", started_at: "2026-02-01T00:00:00Z" })],
  [
    "blocked",
    summarize(1, {
      ...finished,
      status: "COMPLETED",
      completed_at: "2026-01-01T00:03:00Z",
      run_metadata: { finish_tool_response: { status: "blocked" } },
    }),
  ],
]);
const ids = (list: Automation[]) => list.map(({ id }) => id).join(" ");

it.each<[Partial<AutomationListFilters>, string]>([
  [{}, "never failing off blocked unread"],
  [{ search: "files" }, "never"],
  [{ search: " files" }, "never"],
  [{ search: "  files" }, ""],
  [{ search: "acme/" }, "failing"],
  [{ status: "failing" }, "failing blocked"],
  [{ status: "disabled" }, "off"],
  [{ trigger: "event" }, "off"],
  [{ trigger: "schedule", status: "active" }, "never failing blocked unread"],
  [{ created_by: "me" }, "never off"],
  [{ created_by: "others" }, "failing unread"],
  [{ created_by: "service" }, "blocked"],
  [{ tag: "ci" }, "failing"],
])("with %o lists %s", (filters, expected) => {
  const all = { ...NO_FILTERS, sort: null, ...filters };
  expect(ids(filterAutomations(automations, all, states, "me"))).toBe(expected);
});

it("sorts by what is known of the runs", () => {
  expect(ids(sortAutomations(automations, "last-run", states))).toBe(
    "unread off failing blocked never",
  );
  expect(ids(sortAutomations(automations, "runs", states))).toBe(
    "off failing blocked never unread",
  );
});

it("counts what needs attention, and waits for the first runs", () => {
  const show = (...args: Parameters<typeof getOverviewTileValue>) =>
    getOverviewTileValue(...args).display;
  expect(show("needs-attention", automations, states)).toBe("2");
  expect(show("total-runs", automations, states, true)).toBe("17+");
  expect(show("total-runs", automations, new Map())).toBe("—");
  // Those beyond may well need it.
  expect(show("needs-attention", automations.slice(0, 0), states, true)).toBe("—");
  expect(show("average-duration", automations.slice(0, 4), states)).toBe("2m");
});
