import type { EndpointFailure } from "./endpoint-failure.ts";
import type { Endpoint } from "./locate-endpoint.ts";

/** What an endpoint has refused, and is spared from then on. */
type Lesson = "short name" | "pictures" | "summaries";

const lessons = new Map<string, Set<Lesson>>();

const keyOf = ({ baseUrl, fullModel }: Endpoint) => `${baseUrl} ${fullModel}`;

export const lessonsOf = (endpoint: Endpoint): ReadonlySet<Lesson> =>
  lessons.get(keyOf(endpoint)) ?? new Set();

/** Tells whether the failure says how to ask instead. */
export function learnFrom(
  failure: EndpointFailure,
  endpoint: Endpoint,
  { hasPictures }: { hasPictures: boolean },
): boolean {
  const lesson = readLesson(failure, endpoint, hasPictures);
  if (!lesson) return false;
  const known = new Set(lessonsOf(endpoint));
  const isNew = !known.has(lesson);
  // What didn't help is forgotten: the model may be installed later.
  if (isNew) known.add(lesson);
  else known.delete(lesson);
  lessons.set(keyOf(endpoint), known);
  return isNew;
}

function readLesson(
  { status, message, prospect }: EndpointFailure,
  endpoint: Endpoint,
  hasPictures: boolean,
): Lesson | null {
  if (!status || prospect === "busy") return null;
  if (status === 404 && endpoint.fullModel !== endpoint.model) return "short name";
  if (hasPictures && /\bimages?\b|image_url|vision|multi-?modal|mmproj/i.test(message)) {
    return "pictures";
  }
  // OpenAI wants to know who somebody is before it tells what its models think.
  return /verified to generate reasoning summar|reasoning\.summary/i.test(message)
    ? "summaries"
    : null;
}
