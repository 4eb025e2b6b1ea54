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
