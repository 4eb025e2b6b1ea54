/*
 * Turns the words of the command line into one record of launcher options, and prints the help
 * text. Two tables map each spelling to a field; the types are derived from these tables, and the
 * parser looks every word up in them. The result is complete: a switch that was not given is false
 * and a missing value is null, so callers can fall back with ??. Conflicting options are passed on
 * as they are, for the caller to settle.
 */
import { DEFAULT_AUTOMATION_REPO } from "./automation-command.ts";
import { SHARED_DEFAULTS } from "./defaults.ts";
import { readPort } from "./ports.ts";

/**
 * Flags that take the following word as their value. Two spellings with the same field are one
 * option, and the later one on the line wins. The const assertion keeps the field names as literal
 * types, from which LauncherArgs is built.
 */
const VALUE_FLAGS = {
  "-p": "port",
  "--port": "port",
  "-H": "host",
  "--host": "host",
  "--automation-ref": "automationGitRef",
  "--automation-repo": "automationRepo",
  "--static-dir": "staticDir",
} as const;

/**
 * Flags that stand alone. A new entry here reaches the type, the false default and the parser by
 * itself; the help text has to be extended by hand.
 */
const SWITCHES = {
  "-v": "verbose",
  "--verbose": "verbose",
  "--static": "static",
  "--dynamic": "dynamic",
  "--skip-build": "skipBuild",
  "--public": "public",
  "--frontend-only": "frontendOnly",
  "--backend-only": "backendOnly",
  "--allow-lan-session-key": "allowLanSessionKey",
} as const;

type ValueField = (typeof VALUE_FLAGS)[keyof typeof VALUE_FLAGS];
type Switch = (typeof SWITCHES)[keyof typeof SWITCHES];

/**
 * The port is the only value that is converted, so it is taken out of the record of strings.
 */
export type LauncherArgs = { port: number | null } & Record<
  Exclude<ValueField, "port">,
  string | null
> &
  Record<Switch, boolean>;

/**
 * Looks at own keys only. With the in operator, a word such as toString would be found on the
 * prototype and taken for a flag. The type predicate lets the caller index the table without a
 * cast.
 */
const hasFlag = <Table extends object>(table: Table, word: string): word is keyof Table & string =>
  Object.hasOwn(table, word);

/** Unknown words are ignored: the process that hosts the launcher may have arguments of its own. */
export function parseArgs(
  words = process.argv.slice(2),
  showHelp = showLauncherHelp,
): LauncherArgs {
  const values: Partial<Record<ValueField, string>> = {};
  // Starts every switch at false, so that the result has all fields even for an empty command
  // line. Fields with two spellings simply occur twice.
  const switches = Object.fromEntries(
    Object.values(SWITCHES).map((field) => [field, false]),
  ) as Record<Switch, boolean>;
  for (let index = 0; index < words.length; index += 1) {
    const word = words[index] ?? "";
    // Help ends the process as soon as it is reached, and the words after it are not looked at. In
    // the place of a value it is no request for help: "--host -h" sets the host to "-h".
    if (word === "-h" || word === "--help") {
      showHelp();
      process.exit(0);
    }
    if (hasFlag(SWITCHES, word)) switches[SWITCHES[word]] = true;
    if (hasFlag(VALUE_FLAGS, word)) {
      // Steps over the value, so that it is not read as a flag in the next round. In "--port
      // --verbose" the port gets the text "--verbose", which is no port and becomes null, and
      // verbose stays false. A flag at the end of the line reads past the array and gets
      // undefined, which also ends up as null.
      index += 1;
      values[VALUE_FLAGS[word]] = words[index];
    }
  }
  return {
    ...switches,
    port: readPort(values.port),
    host: values.host ?? null,
    automationGitRef: values.automationGitRef ?? null,
    automationRepo: values.automationRepo ?? null,
    staticDir: values.staticDir ?? null,
  };
}

function showLauncherHelp(): void {
  console.log(`
Agent Tavrel + Automation Development Stack

Runs agent-tavrel with the automation backend (via uvx, no clone needed).
Uses a standalone ingress proxy to route traffic.

USAGE:
  npm start -- [options]

OPTIONS:
  -p, --port <port>            Ingress port (default: 8000)
  -H, --host <address>         Bind address of the ingress and the frontend (default: 127.0.0.1).
                               "0.0.0.0" or "::" listens on all interfaces; the session key is then
                               not put into the page
      --allow-lan-session-key  Put the session key into the page on such an address too, and with
                               VQ_ALLOWED_HOSTS: whoever opens the page can then run commands here
      --automation-ref <ref>   Git ref (branch, tag or commit) of the automation backend
      --automation-repo <url>  Git repository of the automation backend
                               (default: ${DEFAULT_AUTOMATION_REPO})
      --static                 Serve a built web UI
      --dynamic                Serve the web UI from its sources (wins over --static)
      --static-dir <directory> Directory of the built web UI (default: build/)
      --skip-build             Reuse an existing build
      --public                 Ask for the key in the browser; requires LOCAL_BACKEND_API_KEY
      --frontend-only          Start only the frontend and the ingress
      --backend-only           Start only the backends and the ingress
  -v, --verbose                Set backend log level to DEBUG (default: WARNING)
  -h, --help                   Show this help

ENVIRONMENT VARIABLES:
  PORT                         Ingress port, when --port is not given
  VQ_BIND_HOST                 Bind address, when --host is not given
  VQ_ALLOWED_HOSTS             Further host names that a loopback listener accepts, comma-separated:
                               those of a tunnel or proxy. The session key is then not put into the
                               page either
  VQ_AUTOMATION_GIT_REF        Git ref of the automation backend
  VQ_AUTOMATION_VERSION        Release of the automation backend (default: ${SHARED_DEFAULTS.versions.automation})
  VQ_AUTOMATION_LOCAL_PATH     Checkout of the automation backend
  VQ_AGENT_SERVER_LOCAL_PATH   Checkout of the agent server
  VQ_AGENT_SERVER_GIT_REF      Git ref of the agent server
  VQ_AGENT_SERVER_VERSION      Release of the agent server
  VQ_SECRET_KEY                Encrypts stored settings and secrets
  DRAV_WEB                     1 offers hosted agents in the browser. The desktop's window has them
                               anyway
  LOG_LEVEL                    Log level of both backends (default: WARNING). Aliases and numbers are
                               narrowed for the web server's own flag
  AUTOMATION_LOG_LEVEL         Log level of the automation backend (default: LOG_LEVEL)

SECRETS:
  The session API key is seeded into the agent server's secrets as VELQUIN_AUTOMATION_API_KEY, so
  that agents can use it in conversations. Both backends share the key.
  AUTOMATION_KV_SECRET encrypts the automation key-value state. Unless set, it is pinned in the state
  directory's automation-kv-secret.txt on the first launch (seeded with the session key) and kept
  from then on: rotating the session key does not change it. Deleting the file makes the existing
  key-value state unreadable.

ACCESS POINTS:
  Main UI:      http://localhost:PORT/
  API Docs:     http://localhost:PORT/api/automation/docs
  App views:    http://localhost:${SHARED_DEFAULTS.ports.agentServer + 2000}/, or another free port. A tunnel or proxy has to forward it
                under the same number
`);
}
