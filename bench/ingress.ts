/**
 * What the ingress adds to a request, against asking the upstream directly:
 * node --import tsx bench/ingress.ts
 */
import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { Agent, createServer, get, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { startIngress } from "../scripts/ingress.ts";

const STREAM_BYTES = 100 * 1024 * 1024;
const CASES = [
  { name: "small JSON", path: "/json", rounds: 5_000 },
  { name: "100 MB stream", path: "/stream", rounds: 40 },
];

function startUpstream(): Server {
  const piece = Buffer.alloc(64 * 1024, "x");
  const server = createServer((request, response) => {
    if (request.url === "/json") {
      response.setHeader("Content-Type", "application/json");
      response.end('{"id":"b5f5","status":"idle","title":"Fix the tests"}');
      return;
    }
    let left = STREAM_BYTES / piece.length;
    const write = () => {
      while (left > 0) {
        left -= 1;
        if (!response.write(piece)) return;
      }
      response.end();
    };
    response.on("drain", write);
    write();
  });
  return server.listen(0, "127.0.0.1");
}

/** Runs one of the two servers in a process of its own, as in the stack. */
async function startServer(...role: string[]): Promise<{ address: string; process: ChildProcess }> {
  const child = fork(import.meta.filename, role, { stdio: ["ignore", "ignore", "inherit", "ipc"] });
  const [port] = (await once(child, "message")) as [number];
  return { address: `http://127.0.0.1:${port}`, process: child };
}

function timeRequest(url: string, agent: Agent): Promise<number> {
  const start = performance.now();
  return new Promise((resolve, reject) => {
    get(url, { agent }, (response) => {
      response.on("end", () => resolve(performance.now() - start));
      response.on("error", reject).resume();
    }).on("error", reject);
  });
}

function quantile(times: number[], share: number): number {
  return times.toSorted((one, other) => one - other)[Math.floor(times.length * share)] ?? NaN;
}

async function measure(direct: string, ingress: string): Promise<void> {
  const agent = new Agent({ keepAlive: true });
  for (const { name, path, rounds } of CASES) {
    const times: { direct: number[]; ingress: number[] } = { direct: [], ingress: [] };
    // Turn by turn, so that whatever else the machine does slows both.
    for (let round = -rounds / 10; round < rounds; round += 1) {
      const one = await timeRequest(direct + path, agent);
      const other = await timeRequest(ingress + path, agent);
      if (round < 0) continue;
      times.direct.push(one);
      times.ingress.push(other);
    }
    for (const [label, share] of [
      ["median", 0.5],
      ["p99", 0.99],
    ] as const) {
      const [one, other] = [quantile(times.direct, share), quantile(times.ingress, share)];
      console.log(
        `${name}, ${label}: ${(other / one).toFixed(2)} times the direct request ` +
          `(${other.toFixed(3)} ms against ${one.toFixed(3)} ms)`,
      );
    }
  }
  agent.destroy();
}

const [role, backend = ""] = process.argv.slice(2);
if (role) {
  const server =
    role === "upstream"
      ? startUpstream()
      : startIngress({
          port: 0,
          host: "127.0.0.1",
          routes: { "/api": backend, "/sockets": backend },
          defaultBackend: backend,
          noReferrerPrefixes: [],
          runtimeServicesInfo: null,
        });
  await once(server, "listening");
  process.send?.((server.address() as AddressInfo).port);
} else {
  const upstream = await startServer("upstream");
  const ingress = await startServer("ingress", upstream.address);
  try {
    await measure(upstream.address, ingress.address);
  } finally {
    ingress.process.kill();
    upstream.process.kill();
  }
}
