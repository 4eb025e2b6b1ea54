import type { RequestListener } from "node:http";
import { originCheck } from "../../agent-server/src/http/allowed-origins.ts";
import type { Logger } from "../../agent-server/src/http/logger.ts";
import { ApiError, type Route } from "../../agent-server/src/http/route.ts";
import { serveApi } from "../../agent-server/src/http/serve-api.ts";
import { keyCheck } from "../../agent-server/src/http/session-key.ts";
import { automationRoutes } from "./automation-routes.ts";

/** Answers the automation API under the rules that the environment sets for keys and origins. */
export function serveAutomations(env: NodeJS.ProcessEnv, log: Logger): RequestListener {
  const isKey = keyCheck(env.AUTOMATION_LOCAL_API_KEY || null);
  // The key is checked here, since callers of this API know its refusal by another text than those
  // of the agent server.
  const behindKey = (route: Route): Route => ({
    ...route,
    openTo: "anyone",
    handle(request) {
      if (route.openTo !== "anyone" && !isKey(request.headers["x-session-api-key"])) {
        throw new ApiError(401, "Invalid API key");
      }
      return route.handle(request);
    },
  });
  const isAllowedOrigin = originCheck((env.AUTOMATION_CORS_ORIGINS ?? "").split(","));
  const serve = serveApi({
    routes: automationRoutes.map(behindKey),
    isKey: () => true,
    isAllowedOrigin,
    holdsWorkspaceSession: () => false,
    log,
  });
  return (request, response) => {
    if (isAllowedOrigin(request.headers)) {
      void serve(request, response);
      return;
    }
    const detail =
      "This service does not answer pages of other sites. To let this one in, add its address to AUTOMATION_CORS_ORIGINS.";
    response.writeHead(403, { "Content-Type": "application/json" });
    response.end(JSON.stringify({ detail }));
  };
}
