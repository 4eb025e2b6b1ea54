/*
 * Holds every page of the built site to the script budget, after building the site where it is
 * stale.
 */
import { expect, it } from "vitest";
import { buildPageWhenStale } from "../scripts/build-page.ts";
import { SCRIPT_BUDGET_KB, weighPages } from "./weigh-pages.ts";

it("keeps every page within the budget for scripts", { timeout: 300_000 }, async () => {
  await buildPageWhenStale();
  const pages = [...weighPages("build")];
  // An empty list of pages would pass the check below.
  expect(pages.length).toBeGreaterThan(30);
  expect(pages.filter(([, size]) => size > SCRIPT_BUDGET_KB)).toEqual([]);
});
