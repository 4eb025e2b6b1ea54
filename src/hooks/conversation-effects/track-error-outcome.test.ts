// @vitest-environment jsdom
import { expect, test } from "vitest";
import { buildErrorOutcome } from "./track-error-outcome.ts";

// Without a classification the kind falls back to "unknown", which counts as diagnostic. A
// classification without an error_id takes the event's id instead.
test.each([
  [undefined, { error_kind: "unknown", error_id: "event", error_telemetry: "diagnostic" }],
  [
    { kind: "internal", error_id: "e1" },
    { error_kind: "internal", error_id: "e1", error_telemetry: "diagnostic" },
  ],
  [{ kind: "budget" }, { error_kind: "budget", error_id: "event", error_telemetry: "outcome" }],
])("an error classified as %j reads as %j", (classification, outcome) => {
  // The eventId must not come back under its own name; toEqual would fail on the extra field.
  const metadata = { eventId: "event", errorCode: "code" };
  expect(buildErrorOutcome("conversation", metadata, classification)).toEqual({
    errorCode: "code",
    current_url: window.location.href,
    error_source: "conversation",
    ...outcome,
  });
});
