/**
 * The ingress beside nginx, with the same routes to the same servers. Every figure is the best of
 * several short runs, so that other work on the machine counts little:
 * node --import tsx bench/ingress.ts [runs]
 */
import { type ChildProcess, execFileSync, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { Agent, createServer, get } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { WebSocket, WebSocketServer } from "ws";
import { installSystemPackage } from "../scripts/install-system-package.ts";
import { buildNodeCommand } from "../scripts/node-program.ts";
import { findFreePorts, isPortBusy } from "../scripts/stack/ports.ts";

/**
 * One round is one request. The path lies below /api, which nginx answers with a fixed body, so
 * the disk plays no part in these times.
 */
const SMALL = { path: "/api/conversations", rounds: 1000 };
/**
 * The path serves twice: as the name of the file written into the temporary folder and as its URL,
 * since that folder is the upstream's root.
 */
const LARGE = { path: "/100-megabytes", rounds: 10 };
const WEB_SOCKETS = 1000;

for (const program of ["nginx", "wrk"]) {
  if (spawnSync(program, ["-v"]).error) installSystemPackage(program);
  if (spawnSync(program, ["-v"]).error) throw new Error(`Install ${program} first.`);
}

const [runs = 5] = process.argv.slice(2).map(Number);
const folder = await mkdtemp(join(tmpdir(), "bench-ingress-"));
const ports = await findFreePorts([
  ["upstream", 0],
  ["sockets", 0],
  ["nginx", 0],
  ["ingress", 0],
]);
const addressOf = (name: string) => `127.0.0.1:${ports.get(name)}`;

const NGINX_UPSTREAM = `
  server {
    listen ${addressOf("upstream")};
    root ${folder};
    location /api {
      default_type application/json;
      return 200 '{"id":"b5f5","status":"idle","title":"Fix the tests"}';
    }
  }`;

/**
 * Connection is emptied for ordinary requests, because nginx would otherwise send "close" and the
 * keepalive pool would be of no use. A request to upgrade gets "upgrade" instead, without which
 * the handshake of the WebSockets would fail.
 */
const NGINX_PROXY = `
  map $http_upgrade $connection_header { default ""; websocket upgrade; }
  upstream agent { server ${addressOf("upstream")}; keepalive 64; keepalive_requests 1000000000; }
  server {
    listen ${addressOf("nginx")};
    proxy_http_version 1.1;
    proxy_set_header Connection $connection_header;
    proxy_set_header Upgrade $http_upgrade;
    proxy_set_header X-Forwarded-For $proxy_add_x_forwarded_for;
    proxy_set_header X-Forwarded-Host $http_host;
    proxy_set_header X-Forwarded-Proto $scheme;
    location /api { proxy_pass http://agent; }
    location /sockets { proxy_pass http://${addressOf("sockets")}; }
    location / { proxy_pass http://agent; }
  }`;

const processes: ChildProcess[] = [];

/**
 * Returns once the port that belongs to the name is taken, so that requests can follow right away.
 * The child is registered before the wait, so that it is killed at the end even if it never
 * listens.
 */
async function start(name: string, command: string, words: string[]): Promise<ChildProcess> {
  const child = spawn(command, words, { stdio: ["ignore", "ignore", "inherit"] });
  processes.push(child);
  while (!(await isPortBusy(ports.get(name) ?? 0))) {
    if (child.exitCode !== null) throw new Error(`${command} ended at once.`);
    await pause(50);
  }
  return child;
}

async function startNginx(name: string, http: string): Promise<ChildProcess> {
  const file = join(folder, `${name}.conf`);
  const temporary = ["client_body", "proxy", "fastcgi", "uwsgi", "scgi"];
  // With neither daemon nor master process, the spawned child itself serves the requests: its pid
  // tells the memory, and killing it is enough. The temporary paths keep nginx out of system
  // directories that may need other rights.
  await writeFile(
    file,
    `daemon off; master_process off; worker_rlimit_nofile 8192; error_log stderr; pid ${file}.pid;
    events { worker_connections 4096; }
    http {
      access_log off;
      keepalive_requests 1000000000;
      ${temporary.map((kind) => `${kind}_temp_path ${folder}/${kind};`).join(" ")}
      ${http}
    }`,
  );
  return start(name, "nginx", ["-p", folder, "-c", file]);
}

function startIngress(): Promise<ChildProcess> {
  const { command, args } = buildNodeCommand(join(import.meta.dirname, "../scripts/ingress.ts"));
  const route = (prefix: string, name: string) => ["-r", `${prefix}=http://${addressOf(name)}`];
  const port = ["-p", String(ports.get("ingress"))];
  const routes = [...route("/api", "upstream"), ...route("/sockets", "sockets")];
  const others = ["-d", `http://${addressOf("upstream")}`];
  return start("ingress", command, [...args, ...port, ...routes, ...others]);
}

/**
 * One thread keeps 64 connections busy for two seconds. wrk mentions failed requests only when
 * there were some, and their rate would mislead, so this throws. A line "Requests/sec: 8500.25"
 * gives 8500.25.
 */
function countRequests(name: string): number {
  const words = ["-t1", "-c64", "-d2", `http://${addressOf(name)}${SMALL.path}`];
  const report = execFileSync("wrk", words, { encoding: "utf8" });
  if (/Non-2xx|Socket errors/.test(report)) throw new Error(report);
  return Number(/Requests\/sec:\s*([\d.]+)/.exec(report)?.[1]);
}

function timeRequest(url: string, agent: Agent): Promise<number> {
  const begin = performance.now();
  return new Promise((resolve, reject) => {
    get(url, { agent }, (response) => {
      if (response.statusCode !== 200) reject(new Error(`${url}: ${response.statusCode}`));
      response.on("end", () => resolve(performance.now() - begin));
      // Without resume nobody would read the body, and "end" would never come. The time thus runs
      // to the last byte.
      response.on("error", reject).resume();
    }).on("error", reject);
  });
}

/**
 * Of 1,000 sorted times, a share of 0.99 takes index 990, with nine more after it; of 10 times,
 * 0.5 takes index 5, the sixth smallest. No times give NaN.
 */
function quantile(times: number[], share: number): number {
  return times.toSorted((one, other) => one - other)[Math.floor(times.length * share)] ?? NaN;
}

/** How long requests take, one after the other. */
async function timeRequests(name: string, { path, rounds }: typeof SMALL): Promise<number[]> {
  const agent = new Agent({ keepAlive: true });
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    times.push(await timeRequest(`http://${addressOf(name)}${path}`, agent));
  }
  agent.destroy();
  return times;
}

/**
 * Reads the resident memory of the whole proxy while its 1,000 sockets are open at once. Linux
 * tells VmRSS in kB, so 51200 becomes 50. The sockets are then dropped without a closing
 * handshake.
 */
async function measureMemory(name: string, { pid }: ChildProcess): Promise<number> {
  const address = `ws://${addressOf(name)}/sockets`;
  const sockets = Array.from({ length: WEB_SOCKETS }, () => new WebSocket(address));
  await Promise.all(sockets.map((socket) => once(socket, "open")));
  const status = readFileSync(`/proc/${pid}/status`, "utf8");
  for (const socket of sockets) socket.terminate();
  return Number(/VmRSS:\s*(\d+)/.exec(status)?.[1]) / 1024;
}

type Figures = Record<string, number>;

/**
 * The first figure is compared with itself and so is kept. Later ones replace it when lower, or
 * when higher if Math.max is handed in, as for requests a second.
 */
function keepBest(row: Figures, name: string, figure: number, choose = Math.min): void {
  row[name] = choose(row[name] ?? figure, figure);
}

/** What a proxy adds to a request that otherwise goes to the upstream itself. */
function added({ upstream = NaN, nginx = NaN, ingress = NaN }: Figures): Figures {
  // With medians of 0.10 ms upstream, 0.25 through nginx and 0.30 through the ingress, this gives
  // 0.15 and 0.20.
  return { nginx: nginx - upstream, ingress: ingress - upstream };
}

/**
 * A ratio above 1 means a higher figure for the ingress: good for requests a second, bad for times
 * and memory.
 */
function compare({ nginx = NaN, ingress = NaN }: Figures, digits = 0) {
  return {
    nginx: nginx.toFixed(digits),
    ingress: ingress.toFixed(digits),
    ratio: (ingress / nginx).toFixed(2),
  };
}

const requests: Figures = {};
const medians: Figures = {};
const slowest: Figures = {};
const downloads: Figures = {};
const memory: Figures = {};
const sockets = createServer().listen(ports.get("sockets"), "127.0.0.1");
new WebSocketServer({ server: sockets });
try {
  await writeFile(join(folder, LARGE.path), Buffer.alloc(100 * 1024 * 1024));
  await startNginx("upstream", NGINX_UPSTREAM);
  const proxies = Object.entries({
    nginx: await startNginx("nginx", NGINX_PROXY),
    ingress: await startIngress(),
  });
  for (let run = 0; run < runs; run += 1) {
    // The three take turns within a run, so that a slow spell of the machine is less likely to hit
    // one alone. A run yields its own quantiles, and the lowest across runs is kept; times of
    // different runs are not pooled.
    for (const name of ["upstream", "nginx", "ingress"]) {
      const times = await timeRequests(name, SMALL);
      keepBest(medians, name, quantile(times, 0.5));
      keepBest(slowest, name, quantile(times, 0.99));
      keepBest(downloads, name, quantile(await timeRequests(name, LARGE), 0.5));
    }
    for (const [name] of proxies) keepBest(requests, name, countRequests(name), Math.max);
  }
  // Comes after the load, so the figure includes what a proxy still holds from the runs.
  for (const [name, proxy] of proxies) memory[name] = await measureMemory(name, proxy);
  console.table({
    "requests a second": compare(requests),
    "ms added to a request, median": compare(added(medians), 3),
    "ms added to a request, 99th percentile": compare(added(slowest), 3),
    "ms for a download of 100 MB": compare(downloads),
    "MB of memory with 1,000 WebSockets": compare(memory),
  });
} finally {
  for (const child of processes) child.kill();
  sockets.close();
  await rm(folder, { recursive: true });
}
