/**
 * Ties each reason why Apps can't be used to the text for the user. The error carries both, so
 * callers can branch on `reason` and show `message`.
 */
const MESSAGES = {
  "no-backend": "Add an Agent Server backend to use Apps.",
  "cloud-backend": "Apps are not available on Cloud backends yet.",
  "missing-api": "This Agent Server does not support Apps yet. Upgrade the backend and try again.",
};

/** The backend can't do what was asked for, and asking again changes nothing. */
export class TavrelExtensionsUnsupportedError extends Error {
  override readonly name = "TavrelExtensionsUnsupportedError";
  readonly reason: keyof typeof MESSAGES;

  constructor(reason: keyof typeof MESSAGES) {
    super(MESSAGES[reason]);
    this.reason = reason;
  }
}

export function isTavrelExtensionsUnsupportedError(
  error: unknown,
): error is TavrelExtensionsUnsupportedError {
  // Goes by name, not by class, so the literal must stay equal to the `name` field above.
  return error instanceof Error && error.name === "TavrelExtensionsUnsupportedError";
}
