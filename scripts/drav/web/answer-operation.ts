import type { IncomingMessage } from "node:http";
import OPERATIONS from "../../../config/drav-operations.json" with { type: "json" };
import { parseHttpHostHeader } from "../../bind-host.ts";
import { readRequestBody } from "../../http-body.ts";
import { messageOf } from "../../stack/errors.ts";
import { OAUTH_CALLBACK_PATH } from "../credentials/oauth-return.ts";
import { callOperation, type DravTunnelBridge } from "../drav-tunnel-bridge.ts";
import { Refusal } from "./refusal.ts";
import { originOf } from "./request-origin.ts";
import { sessionAddressOf } from "./session-proxy.ts";

const BODY_LIMIT = 64 * 1024;

/** "signInWithOAuth" would open a browser on the server's machine; the page has these steps instead. */
const SIGN_IN_STEPS = ["beginSignIn", "awaitSignIn", "completeSignIn", "cancelSignIn"];
const OFFERED = new Set([...OPERATIONS, ...SIGN_IN_STEPS]);
OFFERED.delete("signInWithOAuth");

async function readArguments(request: IncomingMessage): Promise<unknown[]> {
  try {
    const body = (await readRequestBody(request, BODY_LIMIT)).toString();
    const { args } = (body ? JSON.parse(body) : {}) as { args?: unknown };
    return Array.isArray(args) ? args : [];
  } catch (error) {
    const isNoJson = error instanceof SyntaxError || error instanceof TypeError;
    throw new Refusal(400, isNoJson ? "request body is not valid JSON" : messageOf(error));
  }
}

/**
 * Where the provider sends the browser after a sign-in. It accepts addresses of loopback only: they
 * lead back here when the browser runs on this machine, and else nowhere. The user then copies the
 * address into the page.
 */
function chooseReturnAddress(request: IncomingMessage) {
  const host = parseHttpHostHeader(request.headers.host);
  const returnsHere = ["127.0.0.1", "::1", "localhost"].includes(host?.hostname ?? "");
  const port = host?.port ? `:${host.port}` : "";
  const origin = returnsHere ? originOf(request) : `http://127.0.0.1${port}`;
  return { redirectUri: origin + OAUTH_CALLBACK_PATH, returnsHere };
}

/** Answers what the page has asked of the service. The failures of the operation pass unchanged. */
export async function answerOperation(
  bridge: DravTunnelBridge,
  name: string,
  request: IncomingMessage,
): Promise<unknown> {
  if (request.method !== "POST") throw new Refusal(405, "use POST");
  if (!OFFERED.has(name)) throw new Refusal(404, `unknown method ${name}`);
  const args = await readArguments(request);
  if (name === "beginSignIn") {
    const { redirectUri, returnsHere } = chooseReturnAddress(request);
    return { ...(await bridge.beginSignIn({ redirectUri })), returnsHere };
  }
  const answer = await callOperation(bridge, name, args);
  if (name !== "openTunnel") return answer;
  const connection = answer as Awaited<ReturnType<DravTunnelBridge["openTunnel"]>>;
  // The browser may be on another machine than the tunnel's port.
  return { ...connection, host: sessionAddressOf(request, connection.sessionId) };
}
