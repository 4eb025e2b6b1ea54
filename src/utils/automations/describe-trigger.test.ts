/*
 * Checks the texts shown for triggers, in the long form and in the short one for lists, and the
 * shortening of summaries. A stub replaces the translator, so the expected strings show which key
 * was chosen and with which values.
 */
import { expect, test } from "vitest";
import type { AutomationTrigger } from "#/types/automation.ts";
import {
  describeTrigger,
  describeTriggerWithSource,
  formatIntegrationName,
} from "./describe-trigger.ts";
import { isSummaryShortened, shortenToFirstSentence } from "./shorten-summary.ts";

/**
 * Joins the last part of the key with the values, so a count of 15 reads "EVERY_N_MINUTES 15".
 */
const t = ((key: string, values: object) =>
  [key.split("$").at(-1), ...Object.values(values ?? {})].join(" ")) as never;

test.each<[AutomationTrigger, string]>([
  [{ type: "cron", schedule: "0 8 * * 1-5" }, "WEEKDAYS_AT 8:00 AM"],
  [{ type: "cron", schedule: "30 18 * * *" }, "DAILY_AT 6:30 PM"],
  [{ type: "cron", schedule: "0 0 * * 1" }, "WEEKLY_AT Monday 12:00 AM"],
  [{ type: "cron", schedule: "*/15 * * * *" }, "EVERY_N_MINUTES 15"],
  [{ type: "cron", schedule: "*/1 * * * *" }, "EVERY_MINUTE"],
  [{ type: "cron", schedule: "5 * * * *" }, "HOURLY_AT 05"],
  [{ type: "cron", schedule: "0 0 * * 7" }, "0 0 * * 7"],
  [{ type: "cron", schedule: "0 0 1 * *", schedule_human: " Monthly " }, "Monthly"],
  [{ type: "event", source: " github ", on: ["push", "release"] }, "GitHub · push, release"],
  [{ type: "event", source: "", on: "" }, "—"],
])("%j reads %s", (trigger, text) => {
  // Some ICU data puts a narrow no-break space before AM and PM; replacing it lets the test hold
  // with either kind.
  expect(describeTriggerWithSource(trigger, t, "en").replace(/\u202f/g, " ")).toBe(text);
});

test("in lists an event stands before its source", () => {
  const trigger = { type: "event", source: "jira_dc", on: "issue" } as const;
  expect(describeTrigger({ trigger })).toBe("issue (Jira Data Center)");
  expect(formatIntegrationName("my-own_ci")).toBe("My-Own_ci");
});

test("a summary is cut after its first sentence, or where it grows long", () => {
  // The dots inside 2.5.1 end no sentence, and a run of blanks shrinks to one.
  expect(shortenToFirstSentence("Moved to 2.5.1  now. More")).toBe("Moved to 2.5.1 now.");
  // Sixty letters without a sentence end keep 47 and gain an ellipsis, 48 characters in all.
  expect(shortenToFirstSentence("x".repeat(60))).toBe(`${"x".repeat(47)}…`);
  expect([isSummaryShortened("One.  "), isSummaryShortened("One. Two.")]).toEqual([false, true]);
});
