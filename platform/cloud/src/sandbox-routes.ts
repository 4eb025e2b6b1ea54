/*
 * Shows, pauses and resumes the sandboxes of the current organisation, whose status is the state
 * these routes share. A pause waits until the conversations inside are interrupted, while a resume
 * answers at once and leaves the rest to a timer.
 */
import { setTimeout as sleep } from "node:timers/promises";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { ApiError, type ApiRequest, type Route } from "../../server-kit/src/http/route.ts";
import type { CloudState } from "./cloud-state.ts";
import { currentOrganization } from "./organization-memory.ts";
import { refuse, type Runtime } from "./runtime.ts";

const RESUME_MS = 1000;

export function sandboxRoutes(state: CloudState, runtime: Runtime, signal: AbortSignal): Route[] {
  function describe(id: string) {
    const sandbox = currentOrganization().sandboxes.get(id);
    // An unknown id still gives an entry or null, so the answer keeps one place for each id asked
    // for.
    if (!sandbox) return state.sandboxes[id] ?? null;
    const isRunning = sandbox.status === "RUNNING";
    // What state.sandboxes holds for the id is spread last and overrides the fields worked out
    // here.
    return {
      ...sandbox,
      session_api_key: isRunning ? runtime.apiKey : null,
      exposed_urls: isRunning ? [{ name: "AGENT_SERVER", url: runtime.host }] : [],
      ...state.sandboxes[id],
    };
  }

  function wantedSandbox({ params }: ApiRequest) {
    const sandbox = currentOrganization().sandboxes.get(params.id ?? "");
    if (!sandbox) throw new ApiError(404, "Sandbox not found");
    return sandbox;
  }

  return [
    jsonRoute("GET", "/api/v1/sandboxes", ({ query }) => query.getAll("id").map(describe)),
    jsonRoute("POST", "/api/v1/sandboxes/:id/pause", async (request) => {
      const sandbox = wantedSandbox(request);
      const inside = [...currentOrganization().conversations.values()].filter(
        (conversation) => conversation.sandbox === sandbox,
      );
      // If one interrupt fails, refuse turns it into a 502 and the status is not set to PAUSED.
      await Promise.all(
        inside.map(({ id }) => runtime.conversations.interruptConversation(id).catch(refuse)),
      );
      sandbox.status = "PAUSED";
      return { success: true };
    }),
    jsonRoute("POST", "/api/v1/sandboxes/:id/resume", (request) => {
      const sandbox = wantedSandbox(request);
      // A second resume during STARTING ends here and sets no second timer.
      if (sandbox.status !== "PAUSED") return { success: true };
      sandbox.status = "STARTING";
      // Not awaited. The empty second handler takes the rejection that comes when the cloud
      // closes, which would otherwise go unhandled.
      sleep(RESUME_MS, undefined, { signal }).then(
        () => (sandbox.status = "RUNNING"),
        () => {},
      );
      return { success: true };
    }),
  ];
}
