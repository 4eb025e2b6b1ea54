import type { Route } from "../../agent-server/src/http/route.ts";
import { jsonRoute } from "../../agent-server/src/http/json-route.ts";
import { readBody } from "../../agent-server/src/http/read-body.ts";
import type { SecretBox } from "../../agent-server/src/settings/secret-box.ts";
import { currentOrganization } from "./organization-memory.ts";
import type { Runtime } from "./runtime.ts";
import { startConversation, type StartPlan } from "./start-conversation.ts";
import { StartRequest } from "./start-task.ts";

export function startRoutes(
  runtime: Runtime,
  secrets: SecretBox,
  startPlan: () => StartPlan,
  signal: AbortSignal,
): Route[] {
  return [
    jsonRoute("POST", "/api/v1/app-conversations", async (request) => {
      const wanted = await readBody(request, StartRequest);
      return startConversation(wanted, startPlan(), {
        memory: currentOrganization(),
        runtime,
        secrets,
        signal,
      });
    }),
    jsonRoute("GET", "/api/v1/app-conversations/start-tasks", ({ query }) => {
      const { startTasks } = currentOrganization();
      return query.getAll("ids").flatMap((id) => startTasks.get(id) ?? []);
    }),
  ];
}
