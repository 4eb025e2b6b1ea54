/*
 * Sends the browser to the provider's authorize page and waits for it to come back to a temporary
 * HTTP server on the loopback address. The server has to listen first, because its port is part of
 * the return address. A request to the return path must claim an open attempt by its state before
 * its code is exchanged. One promise settles with the grant, a refusal, a failure or the time
 * limit, and then the timer is cleared and the server closed.
 */
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { messageOf } from "../../stack/errors.ts";
import type { OAuthClient } from "./oauth-client.ts";
import { readCallback, renderReturnPage } from "./oauth-return.ts";
import { createSignInAttempts } from "./sign-in-attempts.ts";

const TIME_LIMIT_MS = 5 * 60_000;
const RETURN_PATH = "/callback";

type SignIn = Awaited<ReturnType<OAuthClient["exchangeCode"]>>;

type Options = {
  oauth: OAuthClient;
  clientId: string;
  openExternal: (address: string) => Promise<void>;
  timeLimit?: number;
};

/**
 * Signs in through the system's browser, where the user is perhaps signed in already and sees the
 * provider's real address. The browser comes back to a port of this machine.
 */
export async function signInWithDigitalOcean({
  oauth,
  clientId,
  openExternal,
  timeLimit = TIME_LIMIT_MS,
}: Options): Promise<SignIn> {
  const attempts = createSignInAttempts(oauth, timeLimit);
  const server = createServer();
  let timer: NodeJS.Timeout | undefined;
  try {
    return await new Promise<SignIn>((resolve, reject) => {
      const expire = () => reject(new Error("Timed out waiting for DigitalOcean sign-in."));
      // Unreferenced, so that this timer alone does not keep the process running.
      timer = setTimeout(expire, timeLimit).unref();

      const finish = async (address: string, response: ServerResponse) => {
        const { code, state, error } = readCallback(address);
        const attempt = attempts.claim(state);
        // A request with an unknown state gets its page but settles nothing, so the real return
        // can still arrive.
        if (!attempt) {
          const message = "This sign-in is no longer open.";
          return showPage(response, 400, renderReturnPage({ ok: false, message }));
        }
        if (error || !code) {
          showPage(response, 400, renderReturnPage({ ok: false, message: error }));
          return reject(new Error(error ?? "DigitalOcean did not return a code."));
        }
        // From here on the request has a limit of its own, and a grant must not be lost to this one.
        clearTimeout(timer);
        try {
          const signIn = await oauth.exchangeCode({ ...attempt, code });
          const page = renderReturnPage({ ok: true, teamName: signIn.team?.name });
          showPage(response, 200, page);
          resolve(signIn);
        } catch (failure) {
          const page = renderReturnPage({ ok: false, message: messageOf(failure) });
          showPage(response, 502, page);
          reject(failure as Error);
        }
      };

      server.on("error", reject);
      server.on("request", ({ method, url = "" }, response) => {
        // The query is cut off before comparing: `/callback?code=a` counts as `/callback`, while
        // `/callback/x` gets 404.
        const isReturn = method === "GET" && url.split("?", 1)[0] === RETURN_PATH;
        if (isReturn) void finish(url, response);
        else response.writeHead(404).end();
      });
      // Port 0 lets the system pick a free port, known only once the server listens.
      server.listen(0, "127.0.0.1", () => {
        const { port } = server.address() as AddressInfo;
        const returnAddress = `http://127.0.0.1:${port}${RETURN_PATH}`;
        // A failed opening ends the wait at once. After the promise has settled, a late rejection
        // changes nothing.
        openExternal(attempts.begin(clientId, returnAddress).authorizeUrl).catch(reject);
      });
    });
  } finally {
    clearTimeout(timer);
    server.close();
  }
}

function showPage(response: ServerResponse, status: number, page: string): void {
  // A closing server still waits for open connections, so each one ends with its page instead of
  // being kept alive.
  response.writeHead(status, { "Content-Type": "text/html; charset=utf-8", Connection: "close" });
  response.end(page);
}
