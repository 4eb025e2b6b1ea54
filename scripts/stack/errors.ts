export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

export function hasCode(error: unknown, code: string): boolean {
  return error instanceof Error && "code" in error && error.code === code;
}

/** `fetch` itself only says "fetch failed"; the reason lies beneath. */
export function requestFailureOf(error: unknown): string {
  return messageOf(error instanceof Error && error.cause ? error.cause : error);
}
