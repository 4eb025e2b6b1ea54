/**
 * A failure that the user reads. The page takes the name off the front of bridged errors, so it has to
 * stay one word that ends in "Error".
 */
export class DravApiError extends Error {
  /** The provider's HTTP status, or that of our own refusal; none when the provider was not reached. */
  readonly status: number | undefined;

  constructor(message: string, status?: number, cause?: unknown) {
    super(message, cause === undefined ? undefined : { cause });
    this.name = "DravApiError";
    this.status = status;
  }
}
