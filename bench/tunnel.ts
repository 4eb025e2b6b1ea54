/**
 * A tunnel to a session of the managed-agents provider beside a direct connection to the same server,
 * with all of them on this machine. Every figure is the best of several runs, so that other work on
 * the machine counts little: node --import tsx bench/tunnel.ts [runs]
 */
import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { Agent, createServer, request } from "node:http";
import type { AddressInfo } from "node:net";
import { Readable } from "node:stream";
import { startManagedAgents } from "../platform/managed-agents/src/start-managed-agents.ts";
import { createDravApiClient } from "../scripts/drav/tunnels/drav-api-client.ts";
import { ensureSessionAwake } from "../scripts/drav/tunnels/ensure-session-awake.ts";
import { startPortForwardTunnel } from "../scripts/drav/tunnels/start-port-forward-tunnel.ts";
import { getMedian } from "./get-median.ts";

const SMALL_REQUESTS = 1000;
const LARGE_BYTES = 100 * 1024 * 1024;
const CONNECTIONS = 200;
const PIECE = Buffer.alloc(64 * 1024, "x");

const token = "a".repeat(64);

/**
 * Yields the same buffer 1600 times, which is 100 MB in pieces of 64 KB, so no sender ever holds
 * the whole body. Only whole pieces are sent, so a total that is no multiple of 64 KB would be
 * overshot.
 */
function* manyBytes() {
  for (let sent = 0; sent < LARGE_BYTES; sent += PIECE.length) yield PIECE;
}

/** Each of them is a process of its own, as it is in life. */
const roles = {
  /** Takes what is posted, and sends much or little. */
  async server(): Promise<string> {
    const server = createServer((received, response) => {
      // The answer waits for the whole body, so an upload's time covers all of it. Without
      // resume() the body would not flow and "end" would never come.
      received.resume().on("end", () => {
        if (received.url === "/large") Readable.from(manyBytes()).pipe(response);
        else response.end('{"id":"b5f5","status":"idle","title":"Fix the tests"}');
      });
    });
    server.listen(0, "127.0.0.1");
    await once(server, "listening");
    return `127.0.0.1:${(server.address() as AddressInfo).port}`;
  },
  async provider(guest: string): Promise<string> {
    return (await startManagedAgents({ guest, stepMs: 0 })).address;
  },
  async tunnel(apiUrl: string): Promise<string> {
    const getToken = () => token;
    const api = createDravApiClient({ getToken, baseUrl: apiUrl });
    const { configs } = await api.listAgentConfigs();
    const session = await api.createSessionFromConfig(configs[0]?.id ?? "", "bench");
    const sessionId = session?.session_id ?? "";
    await ensureSessionAwake({ api, sessionId, pollIntervalMs: 10 });
    // Any message is answered, whatever it says. maxRSS is the peak in KB, so the answer is in MB
    // and never falls. The handler is in place before the address is reported, hence before the
    // parent can ask.
    process.on("message", () => process.send?.(process.resourceUsage().maxRSS / 1024));
    const { localPort } = await startPortForwardTunnel({
      sessionId,
      remotePort: 8000,
      getAccessToken: getToken,
      apiUrl,
      log: () => {},
    });
    return `127.0.0.1:${localPort}`;
  },
};

const children: ChildProcess[] = [];

/**
 * Forks this same file with a role as its first argument; the last lines of the file read it. fork
 * passes on the Node flags, so the child loads TypeScript through tsx as well. The child's first
 * message is its address.
 */
async function start(role: keyof typeof roles, argument = ""): Promise<[string, ChildProcess]> {
  const child = fork(import.meta.filename, [role, argument]);
  // Noted before the wait, so that a child is killed even if the wait fails.
  children.push(child);
  const [address] = (await once(child, "message")) as [string];
  return [address, child];
}

async function timeRequest(host: string, path: string, agent: Agent, body?: Iterable<Buffer>) {
  const begin = performance.now();
  const sent = request(`http://${host}${path}`, { agent, method: body ? "POST" : "GET" });
  // Listens before the body is sent, so that an early answer is not missed.
  const answered = once(sent, "response");
  Readable.from(body ?? []).pipe(sent);
  const [response] = (await answered) as [Readable];
  // The body has to be read for "end" to come, so the time runs to the last byte.
  await once(response.resume(), "end");
  return performance.now() - begin;
}

const measures: Record<string, (host: string) => Promise<number>> = {
  async "ms for a request"(host) {
    const agent = new Agent({ keepAlive: true });
    const times: number[] = [];
    // One after another over one kept connection. Opening it slows only the first request, which
    // the median of 1000 hides.
    while (times.length < SMALL_REQUESTS) times.push(await timeRequest(host, "/", agent));
    agent.destroy();
    return getMedian(times);
  },
  async "ms for a request on a new connection"(host) {
    const times: number[] = [];
    while (times.length < SMALL_REQUESTS / 10)
      times.push(await timeRequest(host, "/", new Agent()));
    return getMedian(times);
  },
  "ms for a download of 100 MB": (host) => timeRequest(host, "/large", new Agent()),
  "ms for an upload of 100 MB": (host) => timeRequest(host, "/", new Agent(), manyBytes()),
  async "ms for 200 requests at once"(host) {
    const begin = performance.now();
    // An agent for each request, so that no two share a connection. The time is that of the
    // slowest.
    const agents = Array.from({ length: CONNECTIONS }, () => new Agent());
    await Promise.all(agents.map((agent) => timeRequest(host, "/", agent)));
    return performance.now() - begin;
  },
};

async function compare(runs: number): Promise<void> {
  // The order matters: the provider needs the server's address, and the tunnel needs the
  // provider's.
  const [direct] = await start("server");
  const [apiUrl] = await start("provider", direct);
  const [tunnel, tunnelProcess] = await start("tunnel", apiUrl);

  const askForMemory = async () => {
    tunnelProcess.send("memory");
    return ((await once(tunnelProcess, "message")) as [number])[0];
  };
  const table: Record<string, Record<string, string>> = {};
  for (const [name, measure] of Object.entries(measures)) {
    // Both readings are peaks, so a row shows only the growth beyond all earlier rows. If a
    // download raised the peak to 150 MB and an upload then needs 140, the upload shows 0.
    const before = await askForMemory();
    const times = { direct: Infinity, tunnel: Infinity };
    // The two take turns, so that a busy spell of the machine is likely to touch both.
    for (let run = 0; run < runs; run += 1) {
      times.direct = Math.min(times.direct, await measure(direct));
      times.tunnel = Math.min(times.tunnel, await measure(tunnel));
    }
    table[name] = {
      direct: times.direct.toFixed(2),
      tunnel: times.tunnel.toFixed(2),
      ratio: (times.tunnel / times.direct).toFixed(1),
      "MB of memory more": ((await askForMemory()) - before).toFixed(0),
    };
  }
  console.table(table);
}

/**
 * The first argument is either the number of runs or, in a forked child, the name of a role.
 */
const [first = "5", argument = ""] = process.argv.slice(2);
if (first in roles) {
  process.send?.(await roles[first as keyof typeof roles](argument));
} else {
  try {
    await compare(Number(first));
  } finally {
    // The children keep listening and would not end by themselves, which would also keep this
    // process alive.
    for (const child of children) child.kill();
  }
}
