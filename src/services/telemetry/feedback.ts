/*
 * Sends a user's words as the answer to a survey of the analytics service. A submission takes key
 * and host from the telemetry settings, gets the survey's question, from memory if that address
 * gave it before, and posts one event that quotes it. It throws when telemetry is off, the survey
 * doesn't fit or the event isn't acknowledged, so the caller can tell the user. Consent isn't
 * consulted here, only the key and the page's switches.
 */
import * as z from "zod/mini";
import { AGENT_TAVREL_CLIENT_SOURCE } from "#/api/client-source.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { filledText, listOf } from "#/utils/data/tolerant-schemas.ts";
import { getTelemetryConfig, isTelemetryHardDisabled } from "./telemetry-settings.ts";

/** A survey of one question in the analytics project. */
const FEEDBACK_SURVEY_ID = "00000000-0000-4000-8000-000000000001";

const questionSchema = z.object({ id: filledText, question: filledText });
type Question = z.infer<typeof questionSchema>;

const surveysSchema = z.object({
  surveys: listOf(
    z.object({ id: z.literal(FEEDBACK_SURVEY_ID), questions: z.array(questionSchema) }),
  ),
});

/** Nothing leaves before the user sends the form, so their choice about analytics does not matter. */
export function isFeedbackAvailable(): boolean {
  return !isTelemetryHardDisabled() && getTelemetryConfig() !== null;
}

function getFeedbackService(): { apiKey: string; host: string } {
  const config = getTelemetryConfig();
  if (!config || isTelemetryHardDisabled()) throw new Error("Feedback unavailable");
  return { apiKey: config.apiKey, host: config.apiHost.replace(/\/+$/, "") };
}

async function request(address: string, options: RequestInit = {}): Promise<unknown> {
  const response = await fetch(address, {
    ...options,
    credentials: "omit",
    referrerPolicy: "no-referrer",
  });
  // An error status or a body that isn't JSON becomes null, which both callers treat as a failure.
  // A network error still rejects.
  return response.ok ? response.json().catch(() => null) : null;
}

function findQuestion(answer: unknown): Question {
  const survey = surveysSchema.safeParse(answer).data?.surveys[0];
  const [question, ...others] = survey?.questions ?? [];
  // No matching survey, an empty list and two or more questions all end here, since the answer is
  // sent without saying which question it belongs to.
  if (!question || others.length > 0) throw new Error("Feedback survey unavailable");
  return question;
}

let lastQuestion: { address: string; question: Question } | null = null;

async function getFeedbackSurveyQuestion(host: string, apiKey: string): Promise<Question> {
  const address = `${host}/api/surveys/?token=${encodeURIComponent(apiKey)}`;
  if (lastQuestion?.address !== address) {
    // findQuestion throws before the assignment, so a failed lookup isn't remembered and the next
    // submission asks again.
    lastQuestion = { address, question: findQuestion(await request(address)) };
  }
  return lastQuestion.question;
}

/** Sends the user's words under an id of their own, which no event has. */
export async function submitFeedback(message: string, email: string): Promise<void> {
  const { apiKey, host } = getFeedbackService();
  const question = await getFeedbackSurveyQuestion(host, apiKey);
  // Whoever runs the page may have switched it off meanwhile.
  getFeedbackService();
  const address = email.trim();
  // Spreading an empty string adds no key, so without an email the event has no feedback_email.
  const body = {
    api_key: apiKey,
    event: "survey sent",
    distinct_id: randomUUID(),
    properties: {
      $survey_id: FEEDBACK_SURVEY_ID,
      $survey_questions: [question],
      $survey_response: message,
      $survey_completed: true,
      $process_person_profile: false,
      feedback_source: AGENT_TAVREL_CLIENT_SOURCE,
      ...(address && { feedback_email: address }),
    },
    ip: false,
  };
  const answer = await request(`${host}/capture/`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(body),
  });
  // A null from a failed request is refused here too.
  if (!isRecord(answer) || answer.status !== "Ok") throw new Error("Feedback submission failed");
}
