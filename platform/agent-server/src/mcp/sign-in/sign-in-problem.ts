/** Says why nobody is signed in to a server. */
export class SignInProblem extends Error {
  /** "authorization" when it is the user's turn. */
  readonly kind: "authorization" | "unknown";

  constructor(message: string, kind: SignInProblem["kind"]) {
    super(message);
    this.kind = kind;
  }
}
