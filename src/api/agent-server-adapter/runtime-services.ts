/*
 * Turns what a server reports about its neighbours into a block of text for an agent's system
 * prompt. The input is unchecked, so it is first parsed into a record or null, and null ends the
 * work without a block. Each service then adds its own lines, or none when it has no address, and
 * the lines are joined in a fixed order.
 */
import { isRecord } from "#/utils/data/is-record.ts";

type Service = { url_from_agent?: string; description?: string };

/** The services around an agent, by the addresses that it can reach. */
export type RuntimeServicesInfo = {
  /** How the local stack was started. */
  mode?: string;
  /**
   * The one part that parsing insists on; each service in it may be absent.
   */
  services: {
    agent_server?: Service;
    ingress?: Service;
    frontend?: Service;
    automation?: Service & { docs_url?: string; openapi_url?: string; auth_env_var?: string };
  };
};

/** Reads what the proxies in front of the agent server add to its information: a record or its JSON. */
export function parseRuntimeServicesInfo(value: unknown): RuntimeServicesInfo | null {
  if (typeof value === "string") {
    try {
      // Calls itself, so the parsed value goes through the same check as a record that came
      // directly.
      return parseRuntimeServicesInfo(JSON.parse(value));
    } catch {
      return null;
    }
  }
  // Looks no deeper than `services`: the entries inside are taken as they come.
  return isRecord(value) && isRecord(value.services) ? (value as RuntimeServicesInfo) : null;
}

function describeService(name: string, service: Service | undefined, fallback: string): string[] {
  if (!service?.url_from_agent) return [];
  // `??` keeps an empty description, which leaves a line of four spaces.
  return [`* ${name}: ${service.url_from_agent}`, `    ${service.description ?? fallback}`];
}

function describeAutomation(automation: RuntimeServicesInfo["services"]["automation"]): string[] {
  // Unlike the other services, a missing automation backend is mentioned, so that the agent
  // doesn't go looking for it.
  if (!automation?.url_from_agent) {
    return ["* Automation backend: not running in this dev mode (skip /api/automation calls)."];
  }
  const { docs_url, openapi_url, auth_env_var } = automation;
  // The first `$` in the header line is literal: with `KEY` the agent reads `$KEY`, the variable's
  // name and not its value.
  return [
    ...describeService("Automation backend", automation, "Velquin Automations service."),
    ...(docs_url ? [`    Docs:    ${docs_url}`] : []),
    ...(openapi_url ? [`    OpenAPI: ${openapi_url}`] : []),
    ...(auth_env_var ? [`    Auth:    header 'X-Session-API-Key: $${auth_env_var}'`] : []),
  ];
}

/** Tells the agent which services it can reach; nothing when none are known. */
export function buildRuntimeServicesSystemSuffix(value: unknown): string | undefined {
  const info = parseRuntimeServicesInfo(value);
  if (!info) return undefined;
  const { agent_server, ingress, frontend, automation } = info.services;
  const mode = info.mode ? ` started in '${info.mode}' mode` : "";
  // Without this address the closing warning is left out, as it would have nothing to name.
  const server = agent_server?.url_from_agent;
  return [
    "<RUNTIME_SERVICES>",
    `You are running inside an agent-tavrel dev stack${mode}.`,
    "The following services are reachable from your sandbox. URLs are written",
    "from your point of view (i.e., as you should curl/fetch them).",
    "",
    ...describeService(
      "Agent Server (you)",
      agent_server,
      "The agent-server hosting your tool calls.",
    ),
    ...describeService("Ingress", ingress, "Unified entry point for browser-facing traffic."),
    ...describeService("Frontend", frontend, "Frontend dev server."),
    ...describeAutomation(automation),
    "",
    "Trust this block over guessing: do not assume any other URLs are running.",
    ...(server
      ? [
          `In particular, ${server} inside your sandbox is the Agent Server`,
          "you are running inside of — NOT the automation backend.",
        ]
      : []),
    "</RUNTIME_SERVICES>",
  ].join("\n");
}
