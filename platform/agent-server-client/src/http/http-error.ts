/**
 * The server's refusal. Recognise it by `name` and `status`: a program may hold a second copy of
 * this class.
 */
export class HttpError extends Error {
  readonly status: number;
  /** The parsed body; text when it isn't JSON, null when it is empty. */
  readonly response: unknown;

  constructor(status: number, response: unknown, options?: ErrorOptions) {
    super(`HTTP ${status}`, options);
    this.name = "HttpError";
    this.status = status;
    this.response = response;
  }
}
