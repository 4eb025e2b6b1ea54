import { randomBytes, randomUUID } from "node:crypto";
import {
  auth,
  type AuthProvider,
  extractWWWAuthenticateParams,
  type OAuthClientProvider,
  type OAuthDiscoveryState,
  type StoredOAuthClientInformation,
  type StoredOAuthTokens,
} from "@modelcontextprotocol/client";
import type { McpOAuthClient } from "@velquin/agent-server-client";
import { describeError } from "../describe-error.ts";
import { checkForeignAddress, foreignFetch, type Surroundings } from "./foreign-fetch.ts";
import { SignInProblem } from "./sign-in-problem.ts";
import { endOf, SignIn } from "./sign-in.ts";

const STEP_WITHIN_MS = 30_000;

type Options = Surroundings & {
  /** What the user knows of his client at the service; else one is registered. */
  authentication?: McpOAuthClient | undefined;
  /** Where the service sends the user afterwards. */
  redirectUrl: string;
  /** The one that this sign-in follows. */
  earlier: SignIn | null;
};

/** One sign-in to an MCP server, from the first refusal to its tokens. */
export function beginSignIn({ authentication, redirectUrl, earlier, ...surroundings }: Options) {
  const { serverUrl } = surroundings;
  const { client_id, client_secret, client_auth_method, scopes } = authentication ?? {};
  const check = (url: URL) => checkForeignAddress(url, surroundings);
  const state = randomBytes(32).toString("base64url");
  let address: URL | undefined;
  let verifier = "";
  let service: OAuthDiscoveryState | undefined;
  let resource: string | undefined;
  let tokens: StoredOAuthTokens | undefined;
  let client: StoredOAuthClientInformation | undefined = client_id
    ? { client_id, client_secret, token_endpoint_auth_method: client_auth_method }
    : undefined;

  const provider: OAuthClientProvider = {
    redirectUrl,
    clientMetadata: {
      client_name: "Agent Tavrel",
      redirect_uris: [redirectUrl],
      response_types: ["code"],
      token_endpoint_auth_method: client_auth_method ?? "none",
    },
    sdkLogger: {},
    state: () => state,
    clientInformation: () => client,
    saveClientInformation: (registered) => void (client = registered),
    tokens: () => tokens,
    saveTokens: (given) => void (tokens = given),
    codeVerifier: () => verifier,
    saveCodeVerifier: (created) => void (verifier = created),
    discoveryState: () => service,
    saveDiscoveryState(found) {
      service = found;
      const { authorizationServerMetadata: about } = found;
      if (client || !about || about.registration_endpoint) return;
      throw new Error("It registers no apps by itself. Enter the client ID that it has given you.");
    },
    saveResourceUrl: (url) => void (resource = url),
    async redirectToAuthorization(url) {
      await check(url);
      address = url;
    },
  };

  /** Not with the server's own headers, which are no business of the service that signs users in. */
  async function authorize(options: Partial<Parameters<typeof auth>[1]>): Promise<void> {
    try {
      const fetchFn = foreignFetch(STEP_WITHIN_MS, check);
      await auth(provider, { serverUrl, fetchFn, ...options });
    } catch (error) {
      throw new SignInProblem(describeError(error), "unknown");
    }
  }

  return {
    /** Comes back with the user, and tells this sign-in from others. */
    state,
    /** Where the user signs in, as soon as the server has refused a stranger. */
    address: () => address?.href,
    provider: {
      token: async () => undefined,
      async onUnauthorized({ response }) {
        const { resourceMetadataUrl, scope } = extractWWWAuthenticateParams(response);
        const wanted = [scopes ?? scope ?? []].flat().join(" ");
        await authorize({ resourceMetadataUrl, scope: wanted || undefined });
        throw new SignInProblem("The user has to sign in.", "authorization");
      },
    } satisfies AuthProvider,
    /** Takes what the service sent back with the user. */
    async finish(answer: URLSearchParams): Promise<SignIn> {
      const code = answer.get("code");
      if (!code) throw new SignInProblem("The service has not let you in.", "authorization");
      await authorize({ authorizationCode: code, iss: answer.get("iss") ?? undefined });
      const isSame = earlier?.issuer === tokens?.issuer && earlier?.resource === resource;
      return SignIn.parse({
        id: (isSame && earlier?.id) || randomUUID(),
        tokens,
        expiresAt: endOf(tokens ?? {}),
        client,
        issuer: tokens?.issuer,
        service: service?.authorizationServerMetadata,
        resource,
      });
    },
  };
}
