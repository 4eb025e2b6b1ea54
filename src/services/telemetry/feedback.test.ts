// @vitest-environment jsdom
import { expect, test } from "vitest";
import { submitFeedback } from "./feedback.ts";
import { openTestAnalytics } from "./open-test-analytics.ts";
import { configureTelemetry } from "./telemetry.ts";

test("feedback answers the one question of its survey, and names nobody who did not say so", async () => {
  const survey = { id: "00000000-0000-4000-8000-000000000001" };
  const question = { id: "q", question: "What is on your mind?", type: "open" };
  // The question stands twice here because a survey is only accepted with exactly one, so this one
  // has to be refused.
  const twice = await openTestAnalytics({
    surveys: [{ ...survey, questions: [question, question] }],
  });
  configureTelemetry({ apiKey: "phc_test", apiHost: twice.address });
  await expect(submitFeedback("Nice", "")).rejects.toThrow("Feedback survey unavailable");

  const once = await openTestAnalytics({ surveys: [{ ...survey, questions: [question] }] });
  // Settings are merged, so the key from the first call stays. The trailing slash must not show up
  // as a double slash in the paths below.
  configureTelemetry({ apiHost: `${once.address}/` });
  await submitFeedback("Nice", " ");
  await submitFeedback("Nicer", " me@example.com ");
  // Two submissions but a single survey request, since the question is remembered for its address.
  expect(once.received.map(({ path }) => path)).toEqual([
    "/api/surveys/?token=phc_test",
    "/capture/",
    "/capture/",
  ]);
  // The survey request comes first and has an empty body, which JSON.parse would reject.
  const [first, second] = once.received.slice(1).map(({ body }) => JSON.parse(body));
  // The blank email " " is trimmed to nothing, so feedback_email is missing here.
  expect(first.properties).toEqual({
    $survey_id: survey.id,
    $survey_questions: [{ id: "q", question: "What is on your mind?" }],
    $survey_response: "Nice",
    $survey_completed: true,
    $process_person_profile: false,
    feedback_source: "agent_tavrel",
  });
  expect(second.properties.feedback_email).toBe("me@example.com");
  expect(second.distinct_id).not.toBe(first.distinct_id);

  configureTelemetry(false);
  await expect(submitFeedback("Nice", "")).rejects.toThrow("Feedback unavailable");
});
