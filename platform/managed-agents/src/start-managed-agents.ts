import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { planAnswers } from "../../server-kit/src/control/plan-answers.ts";
import type { Logger } from "../../server-kit/src/http/logger.ts";
import { type Interceptor, serveApi } from "../../server-kit/src/http/serve-api.ts";
import { acceptPortForwards } from "./accept-port-forwards.ts";
import { openAccounts } from "./accounts.ts";
import { agentRoutes } from "./agent-routes.ts";
import { openConfigurations } from "./configurations.ts";
import { controlRoutes } from "./control.ts";
import { type OAuthPlan, oauthRoutes } from "./oauth-routes.ts";
import { openSessions } from "./sessions.ts";
import { startSandbox } from "./start-sandbox.ts";

type Options = {
  port?: number;
  /**
   * "HOST:PORT" of a server without a session key to which every session leads. Else each gets an
   * agent server of its own, which takes a second or two to start.
   */
  guest?: string | null;
  /** How long a session stays in each passing state. */
  stepMs?: number;
  /** Whether tests may set states and faults. */
  isControlled?: boolean;
  log?: Logger;
};

const QUIET: Logger = { info() {}, warn() {}, error: console.error };

/**
 * The provider's API, its sign-in and its sessions on the loopback address. Everything is kept in
 * memory and ends with `close`.
 */
export async function startManagedAgents({
  port = 0,
  guest = null,
  stepMs = 500,
  isControlled = false,
  log = QUIET,
}: Options = {}) {
  const accounts = openAccounts();
  const configurations = openConfigurations();
  const nothing = async () => {};
  const sessions = openSessions({
    stepMs,
    openSandbox: guest
      ? async () => ({ guest, pause: nothing, resume: nothing, end: nothing })
      : startSandbox,
  });
  const plan: OAuthPlan = { expiresIn: 3600, decision: null };
  const answers = planAnswers();
  const intercept: Interceptor = isControlled ? answers.intercept : (_request, answer) => answer();

  const answer = serveApi({
    routes: [
      ...agentRoutes(accounts, configurations, sessions),
      ...oauthRoutes(accounts, plan),
      ...(isControlled ? [...answers.routes, ...controlRoutes(sessions, plan)] : []),
    ],
    // Its callers are programs. Pages get nothing.
    isAllowedOrigin: ({ origin }) => origin === undefined,
    isKey: () => true,
    holdsWorkspaceSession: () => false,
    log,
    intercept,
  });
  const server = createServer((request, response) => void answer(request, response));
  const portForwards = acceptPortForwards(server, { accounts, sessions, intercept });
  server.listen(port, "127.0.0.1");
  await once(server, "listening");

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close(): Promise<void> {
      const closed = once(server, "close");
      server.close();
      portForwards.close();
      server.closeAllConnections();
      await Promise.all([sessions.close(), closed]);
    },
  };
}
