import { z } from "zod";

/** What a user's sign-in to an MCP server has given, and all that it takes to renew it. */
export const SignIn = z.object({
  /** The same in every copy of the server's settings. */
  id: z.string(),
  tokens: z.object({ access_token: z.string(), refresh_token: z.string().optional() }),
  /** When the access token ends, in milliseconds; null where the service doesn't tell. */
  expiresAt: z.number().nullable(),
  client: z.looseObject({ client_id: z.string(), client_secret: z.string().optional() }),
  issuer: z.string(),
  /** How the service describes itself, if it does. */
  service: z
    .object({
      issuer: z.string(),
      authorization_endpoint: z.string(),
      token_endpoint: z.string(),
      response_types_supported: z.array(z.string()),
      token_endpoint_auth_methods_supported: z.array(z.string()).optional(),
    })
    .optional(),
  /** What the tokens are for. */
  resource: z.string().optional(),
});

export type SignIn = z.infer<typeof SignIn>;

/** Null for a text that is none. */
export function parseSignIn(text: unknown): SignIn | null {
  if (typeof text !== "string") return null;
  try {
    return SignIn.parse(JSON.parse(text));
  } catch {
    return null;
  }
}

export const endOf = ({ expires_in }: { expires_in?: number | undefined }): number | null =>
  expires_in === undefined ? null : Date.now() + expires_in * 1000;

/** What services may quote when something goes wrong with them. */
export const secretsOf = ({ tokens, client }: SignIn): string[] =>
  [tokens.access_token, tokens.refresh_token, client.client_secret].filter(
    (secret) => secret !== undefined,
  );
