/** What a connection signs in with. A personal access token has nothing but `token`. */
export type Grant = {
  token: string;
  /** Works exactly once. */
  refreshToken: string | null;
  /** When `token` stops working. */
  accessExpiresAt: string | null;
  /** The OAuth client that it was issued to, which alone can renew it. */
  clientId: string | null;
};

/** Whether it can stand in a header. The error for one that can't would quote it, and be shown. */
export const isToken = (value: unknown): value is string =>
  typeof value === "string" && /^[ -~]+$/.test(value);

/** Whether one grant of a sign-in was renewed from the other, or from a later one. */
export function isNewer(grant: Grant, other: Grant): boolean {
  return Date.parse(grant.accessExpiresAt ?? "") > Date.parse(other.accessExpiresAt ?? "");
}
