import { connect, createServer } from "node:net";
import { DEFAULT_BIND_HOST } from "../bind-host.ts";

export type NamedPort = [name: string, port: number];

const MAXIMUM_DRAWS = 100;

/** The leading decimal number of a text; null when it is no port. */
export function readPort(text: string | undefined): number | null {
  const port = Number.parseInt(text ?? "", 10);
  return port >= 1 && port <= 65535 ? port : null;
}

export function parsePort(text: string | undefined, fallback: number): number {
  if (!text) return fallback;
  const port = readPort(text);
  if (port === null) throw new Error(`Invalid port: ${text}`);
  return port;
}

/** Where a second agent server beside a running stack listens. */
export function getExtraBackendPort(env: NodeJS.ProcessEnv = process.env): number {
  return parsePort(env.VQ_TAVREL_EXTRA_BACKEND_PORT, 18002);
}

export function tryPort(port: number, host = DEFAULT_BIND_HOST): Promise<boolean> {
  return new Promise((resolve) => {
    const server = createServer().once("error", () => resolve(false));
    server.listen(port, host, () => server.close(() => resolve(true)));
  });
}

/** Whether something accepts connections there. */
export function isPortBusy(
  port: number,
  host = DEFAULT_BIND_HOST,
  timeoutMs = 500,
): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect({ port, host, timeout: timeoutMs });
    const answer = (busy: boolean) => {
      socket.destroy();
      resolve(busy);
    };
    // Among the ports that the system hands out, a connection may meet itself.
    socket.once("connect", () => answer(socket.localPort !== port));
    socket.once("timeout", () => answer(false));
    socket.once("error", () => answer(false));
  });
}

/**
 * Whether nobody else can get what is meant for a server there. Callers say "localhost", which may be
 * either loopback address, and a bind on one does not notice a listener on the other.
 */
async function isPortOurs(port: number, host: string): Promise<boolean> {
  if (!(await tryPort(port, host))) return false;
  const busy = await Promise.all([isPortBusy(port, "127.0.0.1"), isPortBusy(port, "::1")]);
  return !busy.includes(true);
}

/** Below those of outgoing connections, one of which could take a port before its server starts. */
const DRAWN_PORTS = { first: 20_000, count: 12_000 };
/** Processes that draw at the same time begin far apart. */
let drawn = process.pid * 97;

export async function findFreePort(preferred: number, host = DEFAULT_BIND_HOST): Promise<number> {
  if (preferred > 0 && (await tryPort(preferred, host))) return preferred;
  for (let draw = 0; draw < DRAWN_PORTS.count; draw += 1) {
    drawn += 1;
    const port = DRAWN_PORTS.first + (drawn % DRAWN_PORTS.count);
    if (await isPortOurs(port, host)) return port;
  }
  throw new Error(
    `No port from ${DRAWN_PORTS.first} to ${DRAWN_PORTS.first + DRAWN_PORTS.count - 1} is free.`,
  );
}

/** Finds a port of its own for each name. */
export async function findFreePorts(
  wanted: NamedPort[],
  host = DEFAULT_BIND_HOST,
): Promise<Map<string, number>> {
  const found = new Map<string, number>();
  const given = new Set<number>();
  for (const [name, preferred] of wanted) {
    let port = await findFreePort(given.has(preferred) ? 0 : preferred, host);
    for (let draws = 1; given.has(port); draws += 1) {
      if (draws === MAXIMUM_DRAWS) {
        throw new Error(
          `Could not allocate unique port for "${name}" after ${MAXIMUM_DRAWS} attempts`,
        );
      }
      port = await findFreePort(0, host);
    }
    given.add(port);
    found.set(name, port);
  }
  return found;
}

export async function assertPortsFree(ports: NamedPort[], host = DEFAULT_BIND_HOST): Promise<void> {
  const free = await Promise.all(ports.map(([, port]) => isPortOurs(port, host)));
  const busy = ports.filter((_, index) => !free[index]);
  if (busy.length === 0) return;
  const message = [
    "Cannot start: the following ports are already in use:",
    "",
    ...busy.map(([name, port]) => `   • ${name}: port ${port}`),
    "",
    "Another agent-tavrel instance may already be running.",
    "Stop it first, or override the occupied ports via environment variables (for ingress, --port <other> or PORT=<other>).",
  ].join("\n");
  throw Object.assign(new Error(message), { code: "EADDRINUSE" });
}

/** The port of the web UI's server. Browsers come through the ingress, so any free one will do. */
export async function resolveFrontendPort(
  preferred: number,
  {
    bindHost = DEFAULT_BIND_HOST,
    reservedPorts = [],
  }: { bindHost?: string; reservedPorts?: number[] } = {},
): Promise<number> {
  const isUsable = async (port: number) =>
    !reservedPorts.includes(port) && (await isPortOurs(port, bindHost));
  if (await isUsable(preferred)) return preferred;
  for (let draw = 0; draw < MAXIMUM_DRAWS; draw += 1) {
    const port = await findFreePort(0, bindHost);
    if (await isUsable(port)) return port;
  }
  throw new Error(`Could not allocate a frontend port after ${MAXIMUM_DRAWS} attempts`);
}
