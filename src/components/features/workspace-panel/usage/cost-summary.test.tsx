// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { CostSummary } from "./cost-summary.tsx";

// Without this, the output of earlier cases would stay in the document, and getByRole would fail
// on finding several definitions.
afterEach(cleanup);

/**
 * The keys themselves are expected on screen, as t returns the key when no translation is loaded.
 */
const UNPRICED = I18nKey.CONVERSATION$NO_COST_DATA;
const ESTIMATE = I18nKey.CONVERSATION$COST_ESTIMATE_NOTE;

// After the name come the props laid over the defaults, the cost as shown, the width of the bar
// (undefined for no bar) and the notes.
test.each([
  ["nearly spent", { cost: 9, maxBudget: 10 }, "$9.0000", "90%", [ESTIMATE]],
  ["overspent", { cost: 20, maxBudget: 10 }, "$20.0000", "100%", [ESTIMATE]],
  ["without a budget", { cost: 0.00003, maxBudget: 0 }, "< $0.0001", undefined, [ESTIMATE]],
  ["free or unpriced", { cost: 0, maxBudget: 10 }, "—", undefined, [UNPRICED]],
  [
    "partly unpriced",
    { cost: 1, hasUnpricedModel: true },
    "$1.0000",
    undefined,
    [UNPRICED, ESTIMATE],
  ],
  ["reported by the agent", { cost: 1, isEstimate: false }, "$1.0000", undefined, []],
])("a conversation %s", (_name, props, cost, barWidth, notes) => {
  const defaults = { maxBudget: null, tokens: 1000, hasUnpricedModel: false, isEstimate: true };
  render(<CostSummary {...defaults} {...props} />);
  expect(screen.getByRole("definition").textContent).toBe(cost);
  expect(screen.queryByTestId("budget-bar")?.style.width).toBe(barWidth);
  // The filter keeps the order of this list, so a row with both notes must name UNPRICED first.
  expect([UNPRICED, ESTIMATE].filter((note) => screen.queryByText(note))).toEqual(notes);
});
