/** The status that a server answered with; none when it never answered. */
export function getHttpStatus(error: unknown): number | undefined {
  const { response, status } = Object(error) as { response?: unknown; status?: unknown };
  const { status: answered } = Object(response) as { status?: unknown };
  return [answered, status].find((value) => typeof value === "number");
}

const TRANSIENT_STATUSES = [408, 429, 500, 502, 503, 504];

/** Whether the next attempt may well succeed. */
export function isTransientRequestError(error: unknown): boolean {
  const status = getHttpStatus(error);
  if (status !== undefined) return TRANSIENT_STATUSES.includes(status);
  if (!(error instanceof Error)) return false;
  // A type error is what fetch fails with when no answer came.
  return (
    error instanceof TypeError || error.cause instanceof TypeError || error.name === "TimeoutError"
  );
}

/** Whether the server may have done what it was asked, although its answer got lost on the way. */
export function isOutcomeUnknown(error: unknown): boolean {
  const status = getHttpStatus(error);
  return isTransientRequestError(error) && status !== 429 && status !== 500;
}
