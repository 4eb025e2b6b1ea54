import type { RequestListener } from "node:http";
import { originCheck } from "../../server-kit/src/http/allowed-origins.ts";
import type { Logger } from "../../server-kit/src/http/logger.ts";
import { serveApi } from "../../server-kit/src/http/serve-api.ts";
import { keyCheck } from "../../server-kit/src/http/session-key.ts";
import { automationRoutes } from "./automation-routes.ts";

/** Answers the automation API under the rules that the environment sets for keys and origins. */
export function serveAutomations(env: NodeJS.ProcessEnv, log: Logger): RequestListener {
  const answer = serveApi({
    routes: automationRoutes,
    isKey: keyCheck(env.AUTOMATION_LOCAL_API_KEY || null),
    isAllowedOrigin: originCheck((env.AUTOMATION_CORS_ORIGINS ?? "").split(",")),
    holdsWorkspaceSession: () => false,
    log,
    refusals: {
      key: "Invalid API key",
      origin:
        "This service does not answer pages of other sites. To let this one in, add its address to AUTOMATION_CORS_ORIGINS.",
    },
  });
  return (request, response) => void answer(request, response);
}
