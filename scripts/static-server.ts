/*
 * Reads command-line words and environment variables into one configuration, then runs an HTTP
 * server from it. parseArgs makes its checks before a socket opens and throws on bad input.
 * startStaticServer hands the configuration to the front door, with handleStatic as the handler
 * for requests that are to be answered from the built page. What the page is told is the same
 * configuration, overlaid with the result of the session key policy. Nothing starts on import: the
 * block at the end runs only for the started program.
 */
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { resolve } from "node:path";
import { parseArgs as parseWords } from "node:util";
import { applySessionKeyPolicy, DEFAULT_BIND_HOST, resolveBindHost } from "./bind-host.ts";
import { type FeaturePolicy, resolveFeaturePolicy } from "./feature-policy.ts";
import { createFrontDoor } from "./front-door.ts";
import { isStartedProgram, outliveReaders } from "./node-program.ts";
import { loggedTarget, longestPrefixFirst, type RouteTable } from "./proxy-utils.ts";
import { readPathPrefix, readText, splitRoute } from "./server-flags.ts";
import { messageOf } from "./stack/errors.ts";
import { handleStatic } from "./static-site.ts";

/**
 * The defaults 3001 and "build" are written out here and again in parseArgs, so change both
 * together. The default address comes from the constant.
 */
const HELP = `Serves the built web UI and forwards path prefixes to their backends.

Usage: static-server [options]

Options:
  -p, --port <port>                port to listen on (default: 3001)
  -H, --host <address>             address to listen on (default: ${DEFAULT_BIND_HOST}); any other than a
                                   loopback address exposes the server to the network, and the
                                   session key is then kept out of the page
  -d, --dir <directory>            directory to serve (default: build)
  -r, --route /<prefix>=<url>      forward a path prefix, WebSockets included; may be repeated
  --session-api-key <key>          write the key into the page (local mode)
  --auth-required                  let the page ask for the key (public mode)
  --allow-lan-session-key          write the key into the page also when others can open it: on
                                   another than a loopback address, or with VQ_ALLOWED_HOSTS
  --runtime-services-info <json>   services to add to the answer of /server_info and to the page
  --lock-to-cloud <url>            allow only this Velquin Cloud as a backend
  --disable-telemetry              switch all product telemetry of the page off
  --base-path <path>               mount the web UI below a path (default: /)
  --vscode-base-path /<prefix>     offer the editor at this prefix, which needs a --route
  --reject-prefix /<prefix>        answer 503 below the prefix; may be repeated
  --no-referrer-prefix /<prefix>   answer below the prefix with "Referrer-Policy: no-referrer";
                                   may be repeated
  -h, --help                       show this text

Environment:
  SESSION_API_KEY                  the session key, unseen by process listings
  AGENT_TAVREL_DISABLE_TELEMETRY   "1" or "true" stands for --disable-telemetry
  AGENT_TAVREL_FEATURES, AGENT_TAVREL_FEATURES_FILE
                                   policy of hidden features, as JSON or as the path of a file
  VQ_ALLOWED_HOSTS                 public names of tunnels and proxies that forward to a loopback
                                   address, separated by commas; the session key is then kept out
                                   of the page

Requests go to the route with the longest matching prefix, then to the file of that name, then to
the index page. Paths that look like a missing file are answered 404.
`;

/**
 * startStaticServer spreads the whole record into the page's globals, so a new field gets there
 * too.
 */
export interface StaticServerConfig {
  /**
   * With 0 the system picks a free port, and logStart then prints the one picked.
   */
  port: number;
  host: string;
  dir: string;
  routes: RouteTable;
  /**
   * handleStatic compares these with the path after the base path is cut off, and only when no
   * built file has answered.
   */
  rejectPrefixes: string[];
  noReferrerPrefixes: string[];
  /**
   * Null whenever authRequired is true, as parseArgs refuses the flag and ignores the variable in
   * that mode.
   */
  sessionApiKey: string | null;
  authRequired: boolean;
  allowLanSessionKey: boolean;
  disableTelemetry: boolean;
  /** JSON text. */
  runtimeServicesInfo: string | null;
  /** The address of the one cloud that may be used. */
  lockToCloud: string | null;
  /** "/" when the page is mounted at the root. */
  basePath: string;
  /**
   * When set, it is also a key of routes; readEditorPath sees to that.
   */
  vscodeBasePath: string | null;
  featurePolicy: FeaturePolicy | null;
}

/**
 * Serves twice: as the options of the parser and as the list of known names when stray words are
 * looked for. `as const` keeps the literal types from which the types of the values follow.
 */
const FLAGS = {
  port: { type: "string", short: "p" },
  host: { type: "string", short: "H" },
  dir: { type: "string", short: "d" },
  route: { type: "string", short: "r", multiple: true },
  "session-api-key": { type: "string" },
  "auth-required": { type: "boolean" },
  "allow-lan-session-key": { type: "boolean" },
  "runtime-services-info": { type: "string" },
  "lock-to-cloud": { type: "string" },
  "disable-telemetry": { type: "boolean" },
  "base-path": { type: "string" },
  "vscode-base-path": { type: "string" },
  "reject-prefix": { type: "string", multiple: true },
  "no-referrer-prefix": { type: "string", multiple: true },
  help: { type: "boolean", short: "h" },
} as const;

/**
 * Gives one leading slash to a path without any and takes off those at the end: "app/" becomes
 * "/app", while "" and "/" both become "/". Only the root ends in a slash, which lets others
 * append "/" to anything else.
 */
function normalizeBasePath(path: string): string {
  const trimmed = path.trim().replace(/\/+$/, "");
  return trimmed.startsWith("/") ? trimmed : `/${trimmed}`;
}

/**
 * A --route without a value arrives as `true`, because the parser isn't strict, hence the boolean.
 */
function readRoute(value: string | boolean): [prefix: string, backend: string] {
  const [prefix, backend] = splitRoute(value);
  if (!backend) throw new Error(`Invalid --route (expected /prefix=url): ${value}`);
  if (!prefix.startsWith("/")) throw new Error(`--route prefix must start with '/': ${prefix}`);
  return [prefix, backend];
}

/**
 * The path is normalized before the lookup, so "/editor/" finds the route "/editor".
 */
function readEditorPath(value: string | boolean | undefined, routes: RouteTable): string | null {
  if (value === undefined) return null;
  const path = normalizeBasePath(readPathPrefix("--vscode-base-path", value));
  // Only an exact key counts: a route for a shorter prefix that would also match is not enough.
  if (Object.hasOwn(routes, path)) return path;
  throw new Error(
    `ERROR: --vscode-base-path ${path} has no matching --route.\n` +
      "  This server would advertise an editor it does not serve.\n" +
      `  Add --route ${path}=<editor-url>, or drop --vscode-base-path.`,
  );
}

/**
 * Throws an Error with a message fit for the terminal. Only --help ends the process from here.
 */
export function parseArgs(
  words: string[] = process.argv.slice(2),
  env: NodeJS.ProcessEnv = process.env,
): StaticServerConfig {
  // Not being strict, the parser lets unknown flags and missing values through, so the checks
  // below have to find them. Tokens tell where each word stood.
  const { values, tokens } = parseWords({
    args: words,
    options: FLAGS,
    strict: false,
    tokens: true,
  });
  // Positional words and a bare "--" are refused as well. For `--port 80 x` the token of "x" has
  // index 2, and the message names that word.
  const stray = tokens.find((token) => token.kind !== "option" || !(token.name in FLAGS));
  if (stray) throw new Error(`Unknown flag: ${words[stray.index]}`);
  // Stands before the checks of values, so help is shown even beside an invalid --route, but not
  // beside an unknown flag.
  if (values.help) {
    process.stdout.write(HELP);
    process.exit(0);
  }
  // Only an absent --dir may take the default below; one given without text is an error.
  if (values.dir !== undefined && !readText(values.dir)) throw new Error("--dir needs a value");

  // Of two routes with the same prefix the later one wins; without any the table is empty.
  const routes = Object.fromEntries((values.route ?? []).map(readRoute));
  const authRequired = Boolean(values["auth-required"]);
  const keyFlag = readText(values["session-api-key"]);
  // Only the two flags exclude each other. A SESSION_API_KEY in the environment is passed over
  // under --auth-required.
  if (keyFlag && authRequired) {
    throw new Error(
      "ERROR: --session-api-key and --auth-required are mutually exclusive.\n" +
        "  Use --session-api-key for local mode (key auto-injected).\n" +
        "  Use --auth-required for public mode (user pastes key).",
    );
  }

  // The key flag goes before the variable, and an empty variable counts as no key. The editor path
  // is checked against the routes, which must be complete by now.
  return {
    port: values.port === undefined ? 3001 : Number.parseInt(String(values.port), 10),
    host: resolveBindHost(readText(values.host)),
    dir: readText(values.dir) ?? "build",
    routes,
    rejectPrefixes: (values["reject-prefix"] ?? []).map((prefix) =>
      readPathPrefix("--reject-prefix", prefix),
    ),
    noReferrerPrefixes: (values["no-referrer-prefix"] ?? []).map((prefix) =>
      readPathPrefix("--no-referrer-prefix", prefix),
    ),
    sessionApiKey: keyFlag ?? (authRequired ? null : env.SESSION_API_KEY || null),
    authRequired,
    allowLanSessionKey: Boolean(values["allow-lan-session-key"]),
    disableTelemetry:
      Boolean(values["disable-telemetry"]) ||
      /^\s*(1|true)\s*$/i.test(env.AGENT_TAVREL_DISABLE_TELEMETRY ?? ""),
    runtimeServicesInfo: readText(values["runtime-services-info"]),
    lockToCloud: readText(values["lock-to-cloud"]),
    basePath: normalizeBasePath(readText(values["base-path"]) ?? "/"),
    vscodeBasePath: readEditorPath(values["vscode-base-path"], routes),
    featurePolicy: resolveFeaturePolicy(env),
  };
}

/** Resolves once the server listens. */
export async function startStaticServer(config: StaticServerConfig): Promise<Server> {
  // handleStatic compares absolute paths with this one, so a relative "build" is resolved against
  // the working directory first.
  const directory = resolve(config.dir);
  const policy = applySessionKeyPolicy(config);
  // The policy is spread last, so its fields replace those of the configuration in what the page
  // gets.
  const site = {
    directory,
    rejectPrefixes: config.rejectPrefixes,
    globals: { ...config, ...policy },
  };

  const server = createFrontDoor(
    { ...config, label: `static:${config.port}` },
    (request, response) => {
      // Nobody awaits this promise, so a rejection has to be caught here or it would be unhandled.
      handleStatic(request, response, site).catch((error: unknown) => {
        console.error(`Static handler error for ${loggedTarget(request)}: ${messageOf(error)}`);
        // Once headers are out the status can't change, and writeHead would throw.
        if (!response.headersSent) response.writeHead(500).end("Internal Server Error");
      });
    },
  );

  // A port in use is reported by an "error" event, not by an exception; this turns it into a
  // rejection.
  await new Promise<void>((listening, failed) => {
    server.once("error", failed);
    server.listen(config.port, config.host, listening);
  });
  // A server that listens on a TCP port has an address object, so the cast holds here.
  logStart(config, directory, (server.address() as AddressInfo).port);
  return server;
}

function logStart(config: StaticServerConfig, directory: string, port: number): void {
  // "/app" is shown as "/app/", while the root stays "/".
  const mount = config.basePath === "/" ? "/" : `${config.basePath}/`;
  const disabled = config.featurePolicy?.disabled ?? [];
  const lines = [
    "",
    `Static-server + proxy listening on http://${config.host}:${port}${mount}`,
    `  Static dir: ${directory}`,
    `  Base path: ${config.basePath}`,
    ...longestPrefixFirst(config.routes).map(([prefix, backend]) => `  ${prefix} -> ${backend}`),
    ...config.rejectPrefixes.map((prefix) => `  ${prefix} -> 503 (rejected)`),
    ...(config.lockToCloud ? [`  Backend setup locked to Cloud: ${config.lockToCloud}`] : []),
    ...(disabled.length > 0 ? [`  Features disabled: ${disabled.join(", ")}`] : []),
    "  * (default) -> static files + SPA fallback",
    "",
  ];
  console.log(lines.join("\n"));
}

if (isStartedProgram(import.meta.filename)) {
  outliveReaders();
  // Wrong flags and a failed start end alike: with the message alone and exit code 1.
  try {
    await startStaticServer(parseArgs());
  } catch (error) {
    console.error(messageOf(error));
    process.exit(1);
  }
}
