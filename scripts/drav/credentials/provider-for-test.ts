import { onTestFinished } from "vitest";
import { startManagedAgents } from "../../../platform/managed-agents/src/start-managed-agents.ts";
import { signInWithDigitalOcean } from "./desktop-sign-in.ts";
import { createOAuthClient } from "./oauth-client.ts";

/** For tests: the provider's sign-in, whose user approves at once. */
export async function providerForTest() {
  const provider = await startManagedAgents({ isControlled: true });
  onTestFinished(() => provider.close());
  const control = (method: string, path: string, body: object) =>
    fetch(`${provider.address}/__stand-in/${path}`, {
      method,
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(body),
    });
  await control("PATCH", "oauth", { decision: "approve" });
  const env = { DRAV_OAUTH_BASE_URL: provider.address };
  const oauth = createOAuthClient(env);
  return {
    env,
    oauth,
    signIn: (openExternal: (address: string) => Promise<unknown> = fetch) =>
      signInWithDigitalOcean({
        oauth,
        clientId: "client",
        async openExternal(address) {
          await openExternal(address);
        },
      }),
    /** In seconds, of the tokens that are given out from now on. */
    setLifetime: (expiresIn: number) => control("PATCH", "oauth", { expires_in: expiresIn }),
    /** What the next request for a token gets; status 0 cuts the connection. */
    answerNext: (status: number) =>
      control("POST", "answers", { method: "POST", path: "/v1/oauth/token", status, body: {} }),
    /** Whether it still lets this token in. */
    accepts: async (token: string) => {
      const headers = { Authorization: `Bearer ${token}` };
      return (await fetch(`${provider.address}/v2/account`, { headers })).ok;
    },
  };
}
