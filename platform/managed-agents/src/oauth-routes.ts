/*
 * Plays the sign-in of an OAuth provider. `authorize` checks the query, asks the user unless a
 * decision is given or planned, and redirects back with a code or an error. The token route trades
 * that code, or a refresh token, for a new pair, with the access token coming from `accounts`.
 * Codes and refresh tokens live in two maps here, and each is taken out when it is used.
 */
import { createHash, randomBytes } from "node:crypto";
import { escapeHtml } from "../../server-kit/src/http/escape-html.ts";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readForm } from "../../server-kit/src/http/read-form.ts";
import {
  ApiError,
  type ApiAnswer,
  type ApiRequest,
  type Route,
} from "../../server-kit/src/http/route.ts";
import type { Accounts } from "./accounts.ts";

/** Who asked for a sign-in, and what the exchange of its code has to repeat. */
type Request = { clientId: string; returnAddress: string; challenge: string };

/** What a test changes about the next sign-ins. */
export type OAuthPlan = { expiresIn: number; decision: "approve" | "deny" | null };

const RETURN_ADDRESS =
  /^http:\/\/(127\.0\.0\.1(:\d+)?\/callback|(127\.0\.0\.1|localhost|\[::1\])(:\d+)?\/drav\/oauth\/callback)$/;

/**
 * Stands in for the shared `refuse` in this module, because OAuth clients expect `error` and
 * `error_description` at the top of the body and not nested.
 */
const refuse = (status: number, error: string, error_description: string) =>
  new ApiError(status, error_description, { error, error_description });

/** Authorisation codes with PKCE, for clients without a secret. */
export function oauthRoutes(accounts: Accounts, plan: OAuthPlan): Route[] {
  const codes = new Map<string, Request>();
  /** The client that each belongs to. */
  const refreshTokens = new Map<string, string>();

  function authorize({ query }: ApiRequest): ApiAnswer {
    const valueOf = (name: string) => query.get(name) ?? "";
    const returnAddress = valueOf("redirect_uri");
    const faults = [
      !valueOf("client_id") && "The client is missing.",
      !RETURN_ADDRESS.test(returnAddress) && "The return address is not one of this client's.",
      valueOf("response_type") !== "code" && "Only codes are given out.",
      valueOf("code_challenge_method") !== "S256" && "The code challenge has to be of S256.",
    ].filter(Boolean);
    // Told on a page and not by a redirect, since the return address may itself be what is wrong.
    if (faults.length > 0) return pageWith(400, `<p>${faults.join(" ")}</p>`);

    // The buttons of the page send the same query back with a decision, so this route runs twice
    // and checks everything again. A decision in the query wins over the planned one.
    const decision = query.get("decision") ?? plan.decision;
    if (!decision) return pageWith(200, askFor(query));
    const back = new URL(returnAddress);
    // Anything but "approve" counts as a denial.
    if (decision === "approve") {
      const code = randomBytes(24).toString("base64url");
      const challenge = valueOf("code_challenge");
      codes.set(code, { clientId: valueOf("client_id"), returnAddress, challenge });
      back.searchParams.set("code", code);
    } else {
      back.searchParams.set("error", "access_denied");
      back.searchParams.set("error_description", "The user denied the request.");
    }
    // Goes back with a denial too, so that the client can match either outcome to its request.
    back.searchParams.set("state", valueOf("state"));
    return { status: 302, headers: { Location: back.href }, body: "" };
  }

  function checkCode(form: URLSearchParams): void {
    const code = form.get("code") ?? "";
    const wanted = codes.get(code);
    // Taken out before the check, so a code works once at most and a failed try uses it up as
    // well.
    codes.delete(code);
    const verifier = form.get("code_verifier") ?? "";
    // The challenge was the SHA-256 of the verifier in base64url, 43 characters without padding,
    // so only a client that knows the verifier can repeat it. An unknown code leaves `wanted`
    // undefined, which fits no form.
    const fits =
      wanted?.clientId === form.get("client_id") &&
      wanted?.returnAddress === form.get("redirect_uri") &&
      wanted?.challenge === createHash("sha256").update(verifier).digest("base64url");
    if (!fits) throw refuse(400, "invalid_grant", "The code is not valid.");
  }

  function checkRefreshToken(form: URLSearchParams): void {
    const token = form.get("refresh_token") ?? "";
    // An unknown token gives undefined and a missing client gives null, so the two don't pass as
    // equal. Unlike a code, the token survives a failed try.
    const fits = refreshTokens.get(token) === form.get("client_id");
    if (!fits) throw refuse(400, "invalid_request", "The refresh token is not valid.");
    refreshTokens.delete(token);
  }

  return [
    { method: "GET", path: "/v1/oauth/authorize", handle: authorize },
    jsonRoute("POST", "/v1/oauth/token", async (request) => {
      const form = await readForm(request);
      const grantType = form.get("grant_type");
      // Both checks throw if they fail, so the code below runs only for a proven grant.
      if (grantType === "authorization_code") checkCode(form);
      else if (grantType === "refresh_token") checkRefreshToken(form);
      else throw refuse(400, "unsupported_grant_type", "There is no such kind of grant.");

      // Each refresh gives a new refresh token in place of the one just taken out, so clients have
      // to store the latest.
      const refreshToken = randomBytes(32).toString("hex");
      refreshTokens.set(refreshToken, form.get("client_id") ?? "");
      // The lifetime is read from the plan now, so a change affects the next tokens and not those
      // already given out.
      const { token, team } = accounts.grant(plan.expiresIn);
      return {
        access_token: token,
        refresh_token: refreshToken,
        token_type: "bearer",
        expires_in: plan.expiresIn,
        info: { team_uuid: team.uuid, team_name: team.name, email: team.email },
      };
    }),
    jsonRoute("POST", "/v1/oauth/revoke", async (request) => {
      accounts.revoke(request.headers, (await readForm(request)).get("token") ?? "");
      return {};
    }),
  ];
}

function askFor(query: URLSearchParams): string {
  // Sending a form by GET replaces the query of the address, so the original parameters have to
  // travel as hidden fields. They come from the caller, hence the escaping.
  const fields = [...query].map(
    ([name, value]) =>
      `<input type="hidden" name="${escapeHtml(name)}" value="${escapeHtml(value)}">`,
  );
  return `<p>An app wants to run agents for Mock Team A.</p>
<form>${fields.join("")}
<button name="decision" value="approve">Approve</button>
<button name="decision" value="deny">Deny</button></form>`;
}

const pageWith = (status: number, content: string): ApiAnswer => ({
  status,
  headers: { "Content-Type": "text/html; charset=utf-8" },
  body: `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<link rel="icon" href="data:,">
<title>Sign in to DigitalOcean</title>
<h1>Sign in to DigitalOcean</h1>
${content}
</html>
`,
});
