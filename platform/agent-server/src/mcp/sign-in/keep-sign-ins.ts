import {
  type AuthProvider,
  OAuthError,
  OAuthErrorCode,
  refreshAuthorization,
} from "@modelcontextprotocol/client";
import type { StateFile } from "../../../../server-kit/src/files/state-file.ts";
import type { SecretBox } from "../../../../server-kit/src/secrets/secret-box.ts";
import { describeError } from "../describe-error.ts";
import type { McpServerSetup } from "../mcp-server-setup.ts";
import { foreignFetch } from "./foreign-fetch.ts";
import { endOf, parseSignIn, secretsOf, type SignIn } from "./sign-in.ts";
import { SignInProblem } from "./sign-in-problem.ts";

const RENEW_WITHIN_MS = 30_000;
/** By then the services have long forgotten the sign-in. */
const KEEP_UNUSED_MS = 365 * 24 * 3600 * 1000;
const NO_LONGER_VALID: string[] = [
  OAuthErrorCode.InvalidGrant,
  OAuthErrorCode.InvalidClient,
  OAuthErrorCode.UnauthorizedClient,
];

/**
 * By the id of the sign-in, encrypted. A server's settings hold the first tokens, and so does every
 * conversation to which it was added: since most services take a refresh token only once, the newest
 * stand here, for all of them.
 */
export type RenewedSignIns = { mcp_sign_ins: Record<string, string> };

export type SignIns = ReturnType<typeof keepSignIns>;

export function keepSignIns(settings: StateFile<RenewedSignIns>, secrets: SecretBox) {
  const renewals = new Map<string, Promise<SignIn>>();
  /** Those that a full disk has kept from being stored. The next request tries again. */
  const unwritten = new Map<string, SignIn>();

  const open = (sealed: string | undefined) => parseSignIn(sealed && secrets.open(sealed));
  const newest = (first: SignIn): SignIn =>
    unwritten.get(first.id) ?? open(settings.read().mcp_sign_ins[first.id]) ?? first;

  function keep(signIn: SignIn): void {
    unwritten.set(signIn.id, signIn);
    try {
      settings.update((state) => {
        const others = Object.entries(state.mcp_sign_ins).filter(([, sealed]) => {
          const { expiresAt } = open(sealed) ?? { expiresAt: 0 };
          return expiresAt === null || Date.now() < expiresAt + KEEP_UNUSED_MS;
        });
        const text = secrets.seal(JSON.stringify(signIn));
        state.mcp_sign_ins = { ...Object.fromEntries(others), [signIn.id]: text };
      });
      unwritten.delete(signIn.id);
    } catch {
      // It holds until this server ends.
    }
  }

  async function exchange(first: SignIn): Promise<SignIn> {
    const last = newest(first);
    const { refresh_token: refreshToken } = last.tokens;
    if (!refreshToken) throw signedOut();
    try {
      const tokens = await refreshAuthorization(last.issuer, {
        metadata: last.service,
        clientInformation: last.client,
        refreshToken,
        resource: last.resource,
        fetchFn: foreignFetch(RENEW_WITHIN_MS),
      });
      const renewed = { ...last, tokens, expiresAt: endOf(tokens) };
      keep(renewed);
      return renewed;
    } catch (error) {
      // A second server on the same folder may have been quicker.
      const current = newest(first);
      if (current.tokens.refresh_token !== refreshToken) return current;
      if (error instanceof OAuthError && NO_LONGER_VALID.includes(error.code)) throw signedOut();
      const reason = describeError(error);
      throw new SignInProblem(`The sign-in to it can't be renewed now. ${reason}`, "unknown");
    }
  }

  /** One at a time for each sign-in: whoever comes meanwhile gets the same tokens. */
  function renew(first: SignIn): Promise<SignIn> {
    const renewal =
      renewals.get(first.id) ?? exchange(first).finally(() => renewals.delete(first.id));
    renewals.set(first.id, renewal);
    return renewal;
  }

  return {
    /** For every copy of the server's settings. */
    keep,
    /** Gives the requests to a server their token, and renews it; undefined where nobody signs in. */
    providerFor(server: McpServerSetup): AuthProvider | undefined {
      if (server.type === "stdio" || server.auth?.strategy !== "oauth2") return undefined;
      const { state } = server.auth;
      const first = parseSignIn(state?.sign_in);
      let given: string | undefined;
      return {
        async token() {
          // Tokens that came from elsewhere hold as long as they do.
          if (!first) return state?.tokens?.access_token as string | undefined;
          const last = newest(first);
          if (unwritten.has(last.id)) keep(last);
          const isOver = last.expiresAt !== null && last.expiresAt <= Date.now();
          const current = isOver && last.tokens.refresh_token ? await renew(first) : last;
          given = current.tokens.access_token;
          return given;
        },
        async onUnauthorized() {
          if (!first) {
            throw new SignInProblem("The user has to sign in to it first.", "authorization");
          }
          if (newest(first).tokens.access_token === given) await renew(first);
        },
      };
    },
    /** Whoever ends before loses the sign-in: the service has taken the old refresh token already. */
    async finishRenewals(): Promise<void> {
      await Promise.allSettled(renewals.values());
    },
    /** What must not show in a conversation. */
    secretsIn: ({ mcp_sign_ins }: RenewedSignIns): string[] =>
      Object.values(mcp_sign_ins).flatMap((sealed) => {
        const signIn = open(sealed);
        return signIn ? secretsOf(signIn) : [];
      }),
  };
}

const signedOut = () =>
  new SignInProblem(
    "The sign-in to it has ended. The user has to sign in to it again.",
    "authorization",
  );
