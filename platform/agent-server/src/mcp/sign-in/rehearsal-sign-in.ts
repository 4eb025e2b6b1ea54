import { createHash, randomUUID } from "node:crypto";
import type { IncomingMessage, ServerResponse } from "node:http";
import { json, text } from "node:stream/consumers";

type Options = {
  /** Where the server itself answers. */
  address: () => string;
  /** So long an access token is good for. */
  tokenSeconds: number;
  /** Where users are sent to sign in, if not to the page here. */
  page: string | undefined;
};

/**
 * The sign-in of the library, for everybody who wants to see one at work. Whoever asks is let in, but
 * each refresh token is taken only once: when it comes again, all that came of that sign-in ends.
 */
export function rehearseSignIn({ address, tokenSeconds, page }: Options) {
  /** Each with the digest of what proves who asked for it. */
  const codes = new Map<string, string>();
  /** To the sign-in that they came of. */
  const accessTokens = new Map<string, { signIn: string; until: number }>();
  const refreshTokens = new Map<string, { signIn: string; isSpent: boolean }>();
  const ended = new Set<string>();

  function giveTokens(signIn: string): object {
    const [access, refresh] = [`access-${randomUUID()}`, `refresh-${randomUUID()}`];
    accessTokens.set(access, { signIn, until: Date.now() + tokenSeconds * 1000 });
    refreshTokens.set(refresh, { signIn, isSpent: false });
    return {
      access_token: access,
      refresh_token: refresh,
      token_type: "Bearer",
      expires_in: tokenSeconds,
    };
  }

  /** Null where there is nothing to give tokens for. */
  function exchange(form: URLSearchParams): object | null {
    if (form.get("grant_type") === "refresh_token") {
      const token = refreshTokens.get(form.get("refresh_token") ?? "");
      if (!token || ended.has(token.signIn)) return null;
      if (token.isSpent) {
        ended.add(token.signIn);
        return null;
      }
      token.isSpent = true;
      return giveTokens(token.signIn);
    }
    const code = form.get("code") ?? "";
    const expected = codes.get(code);
    codes.delete(code);
    const proof = createHash("sha256").update(form.get("code_verifier") ?? "");
    return proof.digest("base64url") === expected ? giveTokens(randomUUID()) : null;
  }

  const routes: Record<string, (request: IncomingMessage, url: URL) => Promise<object | null>> = {
    "/.well-known/oauth-protected-resource": async () => ({
      resource: `${address()}/mcp`,
      authorization_servers: [address()],
    }),
    "/.well-known/oauth-authorization-server": async () => ({
      issuer: address(),
      authorization_endpoint: page ?? `${address()}/authorize`,
      token_endpoint: `${address()}/token`,
      registration_endpoint: `${address()}/register`,
      response_types_supported: ["code"],
      code_challenge_methods_supported: ["S256"],
      token_endpoint_auth_methods_supported: ["none"],
      authorization_response_iss_parameter_supported: true,
    }),
    "/register": async (request) => ({
      ...((await json(request)) as object),
      client_id: randomUUID(),
    }),
    "/token": async (request) => exchange(new URLSearchParams(await text(request))),
  };

  /** The user's answer leads back to who asked. */
  function answerUser({ searchParams }: URL, response: ServerResponse): void {
    const answer = new URLSearchParams({ state: searchParams.get("state") ?? "", iss: address() });
    if (searchParams.get("answer") === "allow") {
      const code = randomUUID();
      codes.set(code, searchParams.get("code_challenge") ?? "");
      answer.set("code", code);
    } else {
      answer.set("error", "access_denied");
    }
    response.writeHead(303, { Location: `${searchParams.get("redirect_uri")}?${answer}` }).end();
  }

  return {
    isLetIn(authorization = ""): boolean {
      const token = accessTokens.get(authorization.replace(/^Bearer /, ""));
      return token !== undefined && Date.now() < token.until && !ended.has(token.signIn);
    },
    /** What a stranger learns about where to sign in. */
    challenge: () => `Bearer resource_metadata="${address()}/.well-known/oauth-protected-resource"`,
    /** False for what belongs to the library itself. */
    serve(request: IncomingMessage, response: ServerResponse): boolean {
      const url = new URL(request.url ?? "/", address());
      const answer = routes[url.pathname];
      if (answer) {
        void answer(request, url).then((found) => {
          response.writeHead(found ? 200 : 400, { "Content-Type": "application/json" });
          response.end(JSON.stringify(found ?? { error: "invalid_grant" }));
        });
      } else if (url.pathname === "/authorize" && url.searchParams.has("answer")) {
        answerUser(url, response);
      } else if (url.pathname === "/authorize") {
        response.writeHead(200, { "Content-Type": "text/html; charset=utf-8" });
        response.end(SIGN_IN_PAGE);
      } else {
        return false;
      }
      return true;
    },
  };
}

/** Goes on to its own address, with the answer added. */
const SIGN_IN_PAGE = `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <link rel="icon" href="data:," />
  <title>Library</title>
  <h1>Library</h1>
  <p>An agent wants to look for books in your name.</p>
  <button value="allow">Allow</button>
  <button value="refuse">Refuse</button>
  <script>
    for (const button of document.querySelectorAll("button")) {
      button.onclick = () => location.replace(location.href + "&answer=" + button.value);
    }
  </script>
</html>
`;
