import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

/** A refusal stays a refusal, however often one asks. */
export function isRetryableError(error: unknown): boolean {
  const status = getHttpStatus(error);
  return status === undefined || status === 408 || status === 429 || status < 400 || status >= 500;
}

/** Tries again, after a pause that doubles each time, what may fail only for the moment. */
export async function withRetry<Result>(
  operation: () => Promise<Result>,
  maxRetries = 3,
  baseDelayMs = 500,
): Promise<Result> {
  for (let attempt = 0; attempt < maxRetries; attempt++) {
    try {
      return await operation();
    } catch (error) {
      if (attempt === maxRetries - 1 || !isRetryableError(error)) throw error;
      await new Promise((resolve) => setTimeout(resolve, baseDelayMs * 2 ** attempt));
    }
  }
  throw new Error("Retry attempts exhausted");
}
