import { type EndpointFailure, TOO_LONG } from "./endpoint-failure.ts";
import type { Endpoint } from "./locate-endpoint.ts";

const lessons = new Map<string, Set<string>>();

const keyOf = ({ baseUrl, fullModel }: Endpoint) => `${baseUrl} ${fullModel}`;

/** What an endpoint has refused, and is spared from then on: "short name", "summaries", and pictures. */
export const lessonsOf = (endpoint: Endpoint): ReadonlySet<string> =>
  lessons.get(keyOf(endpoint)) ?? new Set();

/** Tells whether the failure says how to ask instead. `pictures` are the names of those in the prompt. */
export function learnFrom(
  failure: EndpointFailure,
  endpoint: Endpoint,
  pictures: readonly string[],
): boolean {
  const known = new Set(lessonsOf(endpoint));
  lessons.set(keyOf(endpoint), known);
  return readLessons(failure, endpoint, pictures).some((lesson) => {
    const isNew = lesson.some((refused) => !known.has(refused));
    // What didn't help is forgotten: the model may be installed later.
    for (const refused of lesson) {
      if (isNew) known.add(refused);
      else known.delete(refused);
    }
    return isNew;
  });
}

/** Where a server answers 400 to a name that it doesn't know. */
const UNKNOWN_MODEL =
  /(invalid|unknown|no such) model|model\b.{0,80}\b(not found|not exist|unknown)/i;

/** What may be at fault, the likeliest first. */
function readLessons(
  { code, status, message, prospect }: EndpointFailure,
  endpoint: Endpoint,
  pictures: readonly string[],
): (readonly string[])[] {
  if (!status || prospect === "busy" || code === TOO_LONG) return [];
  const isRefusal = status === 400 || status === 404 || status === 413 || status === 422;
  // Many a server that takes words alone complains of something else.
  const isOfPictures = isRefusal || /\bimages?\b|vision|multi-?modal|mmproj/i.test(message);
  const isUnknown = status === 404 || (status === 400 && UNKNOWN_MODEL.test(message));
  return [
    isUnknown && endpoint.fullModel !== endpoint.model ? ["short name"] : [],
    // OpenAI wants to know who somebody is before it tells what its models think.
    /verified to generate reasoning summar|reasoning\.summary/i.test(message) ? ["summaries"] : [],
    isOfPictures ? pictures : [],
  ].filter((lesson) => lesson.length > 0);
}
