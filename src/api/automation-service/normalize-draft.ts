/*
 * Turns unchecked answers about drafts into the types that the page uses. Nothing is rejected: a
 * field that is missing or of the wrong type gets an empty value, null or a default. A list is
 * read entry by entry with the same function as a single draft.
 */
import {
  type AutomationDraft,
  type AutomationDraftPage,
  DRAFT_ENDPOINTS,
  type DraftValidationError,
} from "#/types/automation.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";

/**
 * Accepts numbers too, so an id of 42 becomes "42". Anything else gives an empty text.
 */
const toText = (value: unknown): string =>
  typeof value === "string" || typeof value === "number" ? String(value) : "";

/**
 * Stricter than toText: a number becomes null and is not converted.
 */
const textOrNull = (value: unknown): string | null => (typeof value === "string" ? value : null);

/**
 * Gives null and not an empty array when no usable error is left, so callers can test for null.
 */
export function normalizeValidationErrors(value: unknown): DraftValidationError[] | null {
  // Returning an empty array drops the entry. Of { code: "a" } and { code: "b", message: "m" },
  // the second alone stays, with a field of null.
  const errors = (Array.isArray(value) ? value : []).flatMap((error: unknown) => {
    if (!isRecord(error)) return [];
    const { code, message, field } = error;
    if (typeof code !== "string" || typeof message !== "string") return [];
    return [{ code, message, field: textOrNull(field) }];
  });
  return errors.length > 0 ? errors : null;
}

/** A draft as the page works with it, whatever the backend has left out or named otherwise. */
export function normalizeDraftResponse(answer: unknown): AutomationDraft {
  // An answer that is no object is read as an empty one, which leads to an empty id and the prompt
  // endpoint.
  const draft = isRecord(answer) ? answer : {};
  // The first spelling wins unless it is null or undefined. An empty text under it is kept, and
  // the other name is not tried.
  const read = (name: string, otherName: string) => draft[name] ?? draft[otherName];
  return {
    id: toText(draft.id),
    endpoint: DRAFT_ENDPOINTS.find((path) => path === draft.endpoint) ?? "/v1/preset/prompt",
    name: isFilledText(draft.name) ? draft.name : null,
    draft: isRecord(draft.draft) ? draft.draft : {},
    validationErrors: normalizeValidationErrors(read("validation_errors", "validationErrors")),
    dispatchable: draft.dispatchable === true,
    sourceAutomationId: textOrNull(read("source_automation_id", "sourceAutomationId")),
    materializedAutomationId: textOrNull(
      read("materialized_automation_id", "materializedAutomationId"),
    ),
    lastTestRunId: textOrNull(read("last_test_run_id", "lastTestRunId")),
    createdAt: toText(read("created_at", "createdAt")),
    updatedAt: toText(read("updated_at", "updatedAt")),
  };
}

/**
 * An unusable total becomes 0 even when drafts were read, so the total can be smaller than the
 * number of drafts.
 */
export function normalizeDraftListResponse(answer: unknown): AutomationDraftPage {
  const { drafts, total } = isRecord(answer) ? answer : {};
  return {
    drafts: Array.isArray(drafts) ? drafts.map(normalizeDraftResponse) : [],
    total: typeof total === "number" ? total : 0,
  };
}
