import type { HttpError } from "@velquin/agent-server-client";

/** A refusal that a server answered. Told by its shape: the page may hold a second copy of the class. */
export function isSdkHttpError(error: unknown): error is HttpError {
  return error instanceof Error && error.name === "HttpError" && "status" in error
    ? typeof error.status === "number"
    : false;
}

export function isSdkHttpStatusError(error: unknown, status: number): error is HttpError {
  return isSdkHttpError(error) && error.status === status;
}
