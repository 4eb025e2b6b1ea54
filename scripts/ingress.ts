/*
 * Starts the server that puts several backends behind one address. Command line words become
 * flags, buildConfig fills the gaps from the environment and the defaults, and startIngress hands
 * the result to the front door, which does the routing. What remains here is the answer to
 * unrouted and malformed requests and the banner. Only a direct start runs main; an import starts
 * nothing.
 */
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { parseArgs as parseWords } from "node:util";
import { DEFAULT_BIND_HOST, resolveBindHost } from "./bind-host.ts";
import { createFrontDoor } from "./front-door.ts";
import { isStartedProgram, outliveReaders } from "./node-program.ts";
import { isBenignSocketError, longestPrefixFirst, type RouteTable } from "./proxy-utils.ts";
import { readPathPrefix, readText, splitRoute } from "./server-flags.ts";
import { messageOf } from "./stack/errors.ts";

const DEFAULT_PORT = 8000;
const BANNER_WIDTH = 65;

const HELP = `Puts the servers of the local stack behind one address.

Usage: ingress [options]

Every request, WebSockets included, goes to the backend with the longest matching path prefix.

Options:
  -p, --port <port>                port to listen on (default: ${DEFAULT_PORT})
  -H, --host <address>             address to listen on (default: ${DEFAULT_BIND_HOST})
  -r, --route <prefix>=<url>       forward a path prefix to a backend; may be repeated
  -d, --default <url>              backend for everything else
  --no-referrer-prefix <prefix>    answer below the prefix with "Referrer-Policy: no-referrer";
                                   may be repeated
  --runtime-services-info <json>   services to add to the answer of /server_info
  -h, --help                       show this text

Environment:
  INGRESS_PORT, INGRESS_HOST, INGRESS_DEFAULT, INGRESS_RUNTIME_SERVICES_INFO
                                   stand in for options that are not given
  INGRESS_ROUTES                   JSON object of prefix to URL, added over the --route options
  VQ_ALLOWED_HOSTS                 public names of tunnels and proxies that forward to a loopback
                                   address, separated by commas

Examples:
  ingress --route /api=http://127.0.0.1:18000 --default http://localhost:3001
  INGRESS_ROUTES='{"/api":"http://127.0.0.1:18000"}' ingress --port 9000
`;

/**
 * What the command line alone says. Null marks an option that was not given, which is how
 * buildConfig knows where to look further.
 */
export interface IngressFlags {
  port: number | null;
  host: string | null;
  routes: RouteTable;
  defaultBackend: string | null;
  noReferrerPrefixes: string[];
  /** JSON text. */
  runtimeServicesInfo: string | null;
}

export interface IngressConfig extends IngressFlags {
  port: number;
  host: string;
}

export function showHelp(): void {
  process.stdout.write(HELP);
}

export function parseArgs(words: string[] = process.argv.slice(2)): IngressFlags {
  // With strict off, an unknown option does not throw, and a string option without its value comes
  // as true, so the values are not sure to be strings.
  const { values } = parseWords({
    args: words,
    strict: false,
    options: {
      port: { type: "string", short: "p" },
      host: { type: "string", short: "H" },
      route: { type: "string", short: "r", multiple: true },
      default: { type: "string", short: "d" },
      "no-referrer-prefix": { type: "string", multiple: true },
      "runtime-services-info": { type: "string" },
      help: { type: "boolean", short: "h" },
    },
  });
  // Ends the process before the other values are read, so --help also works next to a faulty
  // option.
  if (values.help) {
    showHelp();
    process.exit(0);
  }
  return {
    port: readPort(readText(values.port)),
    host: readText(values.host),
    routes: Object.fromEntries((values.route ?? []).map(splitRoute)),
    defaultBackend: readText(values.default),
    noReferrerPrefixes: (values["no-referrer-prefix"] ?? []).map((prefix) =>
      readPathPrefix("--no-referrer-prefix", prefix),
    ),
    runtimeServicesInfo: readText(values["runtime-services-info"]),
  };
}

function readPort(text: string | null | undefined): number | null {
  // NaN and 0 both become null, so an empty text or "0" moves buildConfig on to its next source,
  // while "9000" gives 9000.
  return Number.parseInt(text ?? "", 10) || null;
}

/**
 * Text that cannot be parsed is logged and counts as no routes, so the ingress can still start
 * with those from the flags.
 */
function readRoutes(text: string | undefined): RouteTable {
  if (!text) return {};
  try {
    const routes: unknown = JSON.parse(text);
    if (typeof routes !== "object" || routes === null) throw new Error("not a JSON object");
    return Object.fromEntries(Object.entries(routes).map(([prefix, url]) => [prefix, String(url)]));
  } catch (error) {
    console.error(`Failed to parse INGRESS_ROUTES: ${messageOf(error)}`);
    return {};
  }
}

export function buildConfig(
  flags: IngressFlags,
  env: NodeJS.ProcessEnv = process.env,
): IngressConfig {
  return {
    port: flags.port ?? readPort(env.INGRESS_PORT) ?? DEFAULT_PORT,
    host: resolveBindHost(flags.host, env.INGRESS_HOST),
    routes: { ...flags.routes, ...readRoutes(env.INGRESS_ROUTES) },
    defaultBackend: flags.defaultBackend ?? (env.INGRESS_DEFAULT || null),
    noReferrerPrefixes: flags.noReferrerPrefixes,
    runtimeServicesInfo: flags.runtimeServicesInfo ?? (env.INGRESS_RUNTIME_SERVICES_INFO || null),
  };
}

/** Starts the ingress. It listens some moments after the call has returned. */
export function startIngress(config: IngressConfig): Server {
  const { port, host, routes, defaultBackend } = config;
  const server = createFrontDoor({ ...config, label: `ingress:${port}` }, (_request, response) => {
    response.writeHead(503).end("No backend configured for this route");
  });

  // With a listener here, Node no longer answers or closes the socket itself, so both branches
  // below must end it.
  server.on("clientError", (error, socket) => {
    if (!isBenignSocketError(error)) console.error(`Client error: ${error.message}`);
    // Destroyed once the answer has been handed over, so a client that keeps its own side open
    // does not hold the socket.
    if (socket.writable) socket.end("HTTP/1.1 400 Bad Request\r\n\r\n", () => socket.destroy());
    else socket.destroy();
  });

  return server.listen(port, host, () => {
    // Asked from the server, since a configured port of 0 lets the system choose one.
    const { port: listeningPort } = server.address() as AddressInfo;
    logBanner([
      "Ingress Proxy",
      "",
      `Listening on: http://localhost:${listeningPort}/`,
      "",
      "Routes:",
      ...longestPrefixFirst(routes).map(([prefix, backend]) => `  ${prefix} → ${backend}`),
      ...(defaultBackend ? [`  * (default) → ${defaultBackend}`] : []),
    ]);
  });
}

function logBanner(lines: string[]): void {
  const edge = "═".repeat(BANNER_WIDTH - 2);
  // Two frame characters and two spaces leave 61 of the 65 columns for the text. padEnd never
  // cuts, so a longer route sticks out of the frame.
  const rows = lines.map((line) => `║ ${line.padEnd(BANNER_WIDTH - 4)} ║`);
  console.log([`╔${edge}╗`, ...rows, `╚${edge}╝`].join("\n"));
}

function main(): void {
  const config = buildConfig(parseArgs());
  if (Object.keys(config.routes).length === 0 && !config.defaultBackend) {
    throw new Error(
      "Error: No routes configured. Use --route or --default options.\n" +
        "Run with --help for usage information.",
    );
  }
  // A port that is already in use is reported as an event after main has returned, out of reach of
  // the try around it.
  startIngress(config).on("error", fail);
  for (const signal of ["SIGINT", "SIGTERM"] as const) {
    process.on(signal, () => {
      console.log("\nShutting down...");
      // Leaves at once, without waiting for open streams and WebSockets.
      process.exit(0);
    });
  }
}

function fail(error: unknown): void {
  console.error(messageOf(error));
  process.exit(1);
}

if (isStartedProgram(import.meta.filename)) {
  outliveReaders();
  try {
    main();
  } catch (error) {
    fail(error);
  }
}
