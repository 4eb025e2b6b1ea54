/*
 * Turns ports, addresses and flags into a JSON description of the services that an agent can
 * reach. Started as a program, it passes the flags through parseArgs to buildRuntimeServicesInfo
 * and prints the result; callers in code can also give ports, for which there are no flags.
 * Optional services without an address are left out, while a missing agent server is an error.
 */
import { isStartedProgram } from "./node-program.ts";
import { messageOf } from "./stack/errors.ts";

type Service = { description: string; url_from_agent: string };

/** What an agent is told about the services around it, by the addresses that it can reach. */
export type RuntimeServicesInfo = {
  mode?: string;
  agent_host_alias: string;
  services: {
    agent_server: Service;
    ingress?: Service;
    frontend?: { kind: FrontendKind } & Service;
    automation?: Service & {
      api_prefix: string;
      docs_url: string;
      openapi_url: string;
      auth_env_var: string;
    };
  };
};

export type FrontendKind = "static" | "vite";

export const DEVELOPMENT_FRONTEND_KIND: FrontendKind = "vite";

type AutomationAddress = {
  url?: string;
  port?: number;
  apiPrefix?: string;
  authEnvVar?: string;
};

export type RuntimeServicesOptions = {
  mode?: string;
  /** The name by which the agent reaches services on the host. */
  agentHostAlias?: string;
  agentServerPort?: number;
  /** Wins over the port; one of the two is required. */
  agentServerUrl?: string;
  ingressPort?: number;
  frontendPort?: number;
  frontendKind?: FrontendKind;
  automation?: AutomationAddress;
};

/**
 * Typed by FrontendKind, so a new kind does not compile until it has its sentence here.
 */
const frontendDescriptions: Record<FrontendKind, string> = {
  static: "Static-file server hosting the agent-tavrel production build.",
  vite: "Vite development server hosting the agent-tavrel frontend.",
};

function describeAutomation(
  { url, port, apiPrefix, authEnvVar }: AutomationAddress,
  agentHostAlias: string,
): RuntimeServicesInfo["services"]["automation"] {
  const base = url || (port && `http://${agentHostAlias}:${port}`);
  if (!base) return undefined;
  const prefix = apiPrefix || "/api/automation";
  // This is the name of a variable, not a key. The description puts a "$" before it, for the agent
  // to fill in from its own environment.
  const variable = authEnvVar || "VELQUIN_AUTOMATION_API_KEY";
  return {
    description: `Velquin Automations service. All routes are mounted under '${prefix}'. Authenticate with header 'X-Session-API-Key: $${variable}'.`,
    url_from_agent: base,
    api_prefix: prefix,
    docs_url: `${base}${prefix}/docs`,
    openapi_url: `${base}${prefix}/openapi.json`,
    auth_env_var: variable,
  };
}

export function buildRuntimeServicesInfo({
  mode,
  agentHostAlias = "localhost",
  agentServerPort,
  agentServerUrl,
  ingressPort,
  frontendPort,
  frontendKind = DEVELOPMENT_FRONTEND_KIND,
  automation = {},
}: RuntimeServicesOptions): RuntimeServicesInfo {
  // Port 0 counts as missing too. The check comes first, so no half-filled description is ever
  // returned.
  if (!agentServerUrl && !agentServerPort) {
    throw new Error(
      "buildRuntimeServicesInfo: agentServerPort or agentServerUrl is required; without them agents would be told an address that lacks its port.",
    );
  }
  const services: RuntimeServicesInfo["services"] = {
    agent_server: {
      description:
        "The Velquin Agent Server this agent is running inside. Tool calls (terminal, file_editor, browser, etc.) execute here.",
      // The agent runs inside this server: it is on the agent's own loopback, whatever the alias.
      url_from_agent: agentServerUrl || `http://localhost:${agentServerPort}`,
    },
  };
  // The sentence about the frontend depends on the frontend's port, so the ingress never promises
  // a route to a frontend that is not listed below.
  if (ingressPort) {
    services.ingress = {
      description: `Unified entry point. Routes /api/automation/* to the automation backend, /api/* and /sockets to the agent-server${frontendPort ? ", and /* to the frontend." : "."}`,
      url_from_agent: `http://${agentHostAlias}:${ingressPort}`,
    };
  }
  if (frontendPort) {
    services.frontend = {
      kind: frontendKind,
      description: frontendDescriptions[frontendKind],
      url_from_agent: `http://${agentHostAlias}:${frontendPort}`,
    };
  }
  const automationService = describeAutomation(automation, agentHostAlias);
  if (automationService) services.automation = automationService;
  // Spreading an undefined mode adds nothing, so the key is absent instead of present without a
  // value.
  return { ...(mode && { mode }), agent_host_alias: agentHostAlias, services };
}

/** Reads the flags of the command that a container's entry point runs. */
export function parseArgs(words: string[]): RuntimeServicesOptions {
  const options: RuntimeServicesOptions = {};
  const automation: AutomationAddress = {};
  // Flags stand at even positions, each followed by its value. A last flag without a value yields
  // undefined, which counts as not given; of a repeated flag the last value wins.
  for (let index = 0; index < words.length; index += 2) {
    const value = words[index + 1];
    switch (words[index]) {
      case "--mode":
        options.mode = value;
        break;
      case "--agent-host-alias":
        options.agentHostAlias = value;
        break;
      case "--agent-server-url":
        options.agentServerUrl = value;
        break;
      case "--automation-url":
        automation.url = value;
        break;
      case "--automation-api-prefix":
        automation.apiPrefix = value;
        break;
      case "--automation-auth-env":
        automation.authEnvVar = value;
        break;
      default:
        throw new Error(`Unknown flag: ${words[index]}`);
    }
  }
  // A prefix or variable name without a URL is dropped: no flag sets a port, so there would be no
  // address to describe.
  return automation.url ? { ...options, automation } : options;
}

if (isStartedProgram(import.meta.filename)) {
  try {
    const info = buildRuntimeServicesInfo(parseArgs(process.argv.slice(2)));
    process.stdout.write(JSON.stringify(info));
  } catch (error) {
    console.error(messageOf(error));
    // Output is written only after everything has succeeded, so a failure leaves standard output
    // empty. Setting the code instead of exiting lets the message be written out.
    process.exitCode = 1;
  }
}
