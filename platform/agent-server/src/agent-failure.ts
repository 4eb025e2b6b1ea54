/** An end of the run that its user has to know about. */
export class AgentFailure extends Error {
  readonly code: string;
  /** What its conversation shows: the message, or the key of a text in the user's language. */
  readonly detail: string;

  constructor(code: string, message: string, detail = message) {
    super(message);
    this.name = "AgentFailure";
    this.code = code;
    this.detail = detail;
  }
}
