/*
 * Puts a draft and its test runs into words: a single phrase for the state, and a list of texts
 * for everything that went wrong. Both functions only read what they are given and start no
 * request, so they can be called on every render.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { AutomationDraft, AutomationRun } from "#/types/automation.ts";

const UNSUCCESSFUL = ["FAILED", "CANCELLED", "SKIPPED"];

/** How a draft is, in a few words. */
export function describeDraftTestState(
  { validationErrors }: AutomationDraft,
  [latest]: readonly AutomationRun[],
  t: TFunction,
): string {
  // Only the first validation error is shown, and it outranks any run. An empty message falls
  // through to the runs.
  const problem = validationErrors?.[0]?.message;
  if (problem) return problem;
  // The first run counts as the latest, so callers have to pass the newest one first.
  if (!latest) return t(I18nKey.AUTOMATION_SETUP$READY_TO_TEST);
  if (latest.status === "COMPLETED") return t(I18nKey.AUTOMATION_SETUP$LATEST_TEST_PASSED);
  return t(
    UNSUCCESSFUL.includes(latest.status)
      ? I18nKey.AUTOMATION_SETUP$LATEST_TEST_FAILED
      : I18nKey.AUTOMATION_SETUP$LATEST_TEST_RUNNING,
  );
}

/** All that stands between the draft and a run that works, each said once. */
export function collectDraftProblems(
  draft: AutomationDraft | null | undefined,
  notice: string | null,
  runs: readonly AutomationRun[],
): string[] {
  const texts = [
    ...(draft?.validationErrors ?? []).map(({ message }) => message),
    notice,
    runs.find(({ status }) => UNSUCCESSFUL.includes(status))?.error_detail,
  ];
  // Trimming comes before the set, so "a" and "a " end up as one entry. Missing and blank texts
  // drop out, which leaves values that can serve as unique list keys.
  return [...new Set(texts.map((text) => text?.trim() ?? "").filter(Boolean))];
}
