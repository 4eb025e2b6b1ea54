import { readAnswer } from "../read-answer.ts";
import type { DravTeam } from "./credential-store.ts";
import { type Grant, isToken } from "./grant.ts";

const DEFAULT_ORIGIN = "https://cloud.digitalocean.com";
const TIME_LIMIT_MS = 15_000;

/** A grant with fewer needs a new sign-in: renewing it adds none. */
const SCOPES = ["read", "create", "operate", "manage"].map(
  (right) => `agent_harness_session:${right}`,
);

export class OAuthError extends Error {
  override readonly name = "OAuthError";
  /** Undefined when there was no answer. */
  readonly status: number | undefined;

  constructor(message: string, { status, cause }: { status?: number; cause?: unknown } = {}) {
    super(message, { cause });
    this.status = status;
  }

  /**
   * The grant is used up, revoked or expired, and only a new sign-in helps. The provider calls this
   * by several codes; all else may pass.
   */
  get isRevoked(): boolean {
    return this.status === 400 || this.status === 401;
  }
}

type TokenAnswer = {
  access_token?: unknown;
  refresh_token?: unknown;
  expires_in?: unknown;
  info?: { team_uuid?: string; team_name?: string; email?: string };
  error?: string;
  error_description?: string;
};

type CodeExchange = { clientId: string; code: string; verifier: string; redirectUri: string };

export type OAuthClient = ReturnType<typeof createOAuthClient>;

/** The provider's sign-in: a public client with PKCE, since no installed program can keep a secret. */
export function createOAuthClient(env: NodeJS.ProcessEnv = process.env) {
  const origin = env.DRAV_OAUTH_BASE_URL || DEFAULT_ORIGIN;

  const post = (path: string, form: Record<string, string>, headers: Record<string, string>) =>
    fetch(new URL(path, origin), {
      method: "POST",
      // A token goes to no other host.
      redirect: "error",
      headers,
      body: new URLSearchParams(form),
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    });

  const requestToken = async (form: Record<string, string> & { client_id: string }) => {
    let response: Response;
    let answer: TokenAnswer;
    try {
      response = await post("/v1/oauth/token", form, { Accept: "application/json" });
      answer = parseAnswer(await readAnswer(response));
    } catch (cause) {
      throw new OAuthError("Could not reach DigitalOcean to sign in.", { cause });
    }
    const { status } = response;
    if (!response.ok) {
      const reason = answer.error_description || answer.error;
      throw new OAuthError(reason || `DigitalOcean refused the sign-in (${status}).`, { status });
    }
    if (!isToken(answer.access_token)) {
      throw new OAuthError("DigitalOcean did not return an access token.");
    }
    const grant: Grant = {
      token: answer.access_token,
      refreshToken: isToken(answer.refresh_token) ? answer.refresh_token : null,
      accessExpiresAt: expiryAfter(answer.expires_in),
      clientId: form.client_id,
    };
    return { grant, info: answer.info };
  };

  return {
    buildAuthorizeUrl(clientId: string, redirectUri: string, state: string, challenge: string) {
      const url = new URL("/v1/oauth/authorize", origin);
      url.search = new URLSearchParams({
        client_id: clientId,
        redirect_uri: redirectUri,
        response_type: "code",
        scope: SCOPES.join(" "),
        state,
        code_challenge: challenge,
        code_challenge_method: "S256",
        prompt: "select_account",
      }).toString();
      return url.href;
    },

    async exchangeCode({ clientId, code, verifier, redirectUri }: CodeExchange) {
      const { grant, info } = await requestToken({
        grant_type: "authorization_code",
        code,
        client_id: clientId,
        redirect_uri: redirectUri,
        code_verifier: verifier,
      });
      const team: DravTeam | null = info
        ? { uuid: info.team_uuid ?? null, name: info.team_name ?? null, email: info.email ?? null }
        : null;
      return { grant, team };
    },

    /** From the request on the old refresh token is spent, whether or not an answer arrives. */
    async refreshGrant(clientId: string, refreshToken: string): Promise<Grant> {
      const { grant } = await requestToken({
        grant_type: "refresh_token",
        refresh_token: refreshToken,
        client_id: clientId,
      });
      return { ...grant, refreshToken: grant.refreshToken ?? refreshToken };
    },

    /** Whether the provider has confirmed it. The sign-in is forgotten here all the same. */
    async revokeToken(token: string): Promise<boolean> {
      try {
        const headers = { Authorization: `Bearer ${token}` };
        return (await post("/v1/oauth/revoke", { token }, headers)).ok;
      } catch {
        return false;
      }
    },
  };
}

function parseAnswer(text: string): TokenAnswer {
  try {
    return (JSON.parse(text) as TokenAnswer | null) ?? {};
  } catch {
    return {};
  }
}

/** Null for a token that never expires, which some tell by a number that is no date any more. */
function expiryAfter(seconds: unknown): string | null {
  if (typeof seconds !== "number" || !(seconds > 0)) return null;
  const expiry = new Date(Date.now() + seconds * 1000);
  return Number.isNaN(expiry.getTime()) ? null : expiry.toISOString();
}
