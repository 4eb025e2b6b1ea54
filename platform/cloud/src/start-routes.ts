/*
 * Serves the two routes by which a client starts a conversation and then follows it. The POST
 * reads and checks the body, lets checkRelay refuse a GitLab project that the relay doesn't serve,
 * and answers with the task from startConversation while the work goes on. The GET looks tasks up
 * by id in the organisation's memory, so a client polls it until the status is READY or ERROR.
 */
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import type { CloudState } from "./cloud-state.ts";
import { currentOrganization } from "./organization-memory.ts";
import type { Runtime } from "./runtime.ts";
import { startConversation, type StartPlan } from "./start-conversation.ts";
import { StartRequest } from "./start-task.ts";

/**
 * startPlan is a function so that each POST reads the plan in force at that time; a start that is
 * under way keeps the plan it began with. The signal is passed to each start and ends its pauses
 * when aborted.
 */
export function startRoutes(
  state: CloudState,
  runtime: Runtime,
  secrets: SecretBox,
  startPlan: () => StartPlan,
  signal: AbortSignal,
): Route[] {
  return [
    jsonRoute("POST", "/api/v1/app-conversations", async (request) => {
      const wanted = await readBody(request, StartRequest);
      // Must come before the start: a refused request then leaves no task behind and runs nothing.
      checkRelay(wanted, state);
      return startConversation(wanted, startPlan(), {
        memory: currentOrganization(),
        runtime,
        secrets,
        signal,
      });
    }),
    jsonRoute("GET", "/api/v1/app-conversations/start-tasks", ({ query }) => {
      // Looked up within the handler, so the organisation is settled for each request and not when
      // the routes are built.
      const { startTasks } = currentOrganization();
      // Answers in the order of the ids asked for and drops unknown ones: ids=a&ids=x gives only
      // the task of a, and no ids give an empty list rather than an error.
      return query.getAll("ids").flatMap((id) => startTasks.get(id) ?? []);
    }),
  ];
}

/** The relay opens private repositories of GitLab alone, and those of one connection or of all. */
function checkRelay(
  { gitlab_broker, git_provider_id }: StartRequest,
  { relay, repositories }: CloudState,
): void {
  // Only requests that ask for the relay are checked.
  if (!gitlab_broker) return;
  // The project must be listed as a GitLab repository under exactly this full name and not be
  // public. An unlisted project therefore counts as not private and is refused.
  const isPrivate = repositories.some(
    ({ git_provider, full_name, is_public }) =>
      git_provider === "gitlab" && full_name === gitlab_broker.project && !is_public,
  );
  const served = relay.git_provider_id;
  // A null in the relay settings stands for all connections. If the relay serves connection 7, a
  // request with 7 passes, one with 8 fails, and one that names no connection passes, because the
  // missing id falls back to the served one.
  const servesConnection = served === null || served === (git_provider_id ?? served);
  if (relay.available && isPrivate && servesConnection) return;
  const message = "The GitLab relay doesn't serve this repository.";
  const detail = { code: "gitlab_relay_selection_invalid", message };
  // The detail carries a code beside the sentence, so that a client can tell this conflict apart
  // without comparing text.
  throw new ApiError(409, message, { detail });
}
