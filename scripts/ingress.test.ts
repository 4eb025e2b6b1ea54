/*
 * Runs the ingress on loopback ports in front of small upstream servers and checks what arrives on
 * both sides. Most tests build the server in this process from command line words and an
 * environment, through the same parseArgs and buildConfig as the program; one starts the program
 * itself to see its log and exit code. The upstreams of startUpstream echo the request as JSON, so
 * the answer shows what was forwarded.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { createServer, request } from "node:http";
import { connect } from "node:net";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test } from "vitest";
import { WebSocket } from "ws";
import { addressForTest } from "./address-for-test.ts";
import { buildConfig, parseArgs, startIngress } from "./ingress.ts";
import { buildNodeCommand } from "./node-program.ts";
import { findFreePort } from "./stack/ports.ts";

/** An upstream that tells its name and what reached it. */
function startUpstream(name: string): Promise<string> {
  const server = createServer((incoming, response) => {
    response.setHeader("Set-Cookie", ["a=1", "b=2"]);
    // A policy of the upstream's own lets a test see whether the ingress replaced it.
    response.setHeader("Referrer-Policy", "unsafe-url");
    response.end(JSON.stringify({ name, url: incoming.url, headers: incoming.headers }));
  });
  return addressForTest(server.listen(0, "127.0.0.1"));
}

function start(words: string[], env = {}): Promise<string> {
  // The port is set after buildConfig, because readPort turns 0 into null and DEFAULT_PORT would
  // take its place.
  return addressForTest(startIngress({ ...buildConfig(parseArgs(words), env), port: 0 }));
}

test("routes by the longest prefix and passes the request on as it came", async () => {
  const [agent, automation, web] = await Promise.all([
    startUpstream("agent"),
    startUpstream("automation"),
    startUpstream("web"),
  ]);
  const flags = ["--route", `/api=${agent}`, "--route", "/api/automation=http://replaced"];
  const env = { INGRESS_ROUTES: JSON.stringify({ "/api/automation": automation }) };
  const address = await start([...flags, "--default", web], env);

  // A prefix ends at a path segment or at the query: /api/automationx falls back to /api, while
  // /apiary matches neither route and goes to the default. The target must arrive unchanged, with
  // its %2F still encoded.
  for (const [target, name] of [
    ["/api/automation/runs", "automation"],
    ["/api/automationx", "agent"],
    ["/api?x=%2F..", "agent"],
    ["/apiary", "web"],
    ["/", "web"],
  ]) {
    const response = await fetch(address + target);
    // Host no longer names the ingress, while x-forwarded-host keeps the address that the client
    // called.
    expect(await response.json()).toMatchObject({
      name,
      url: target,
      headers: {
        host: expect.not.stringContaining(new URL(address).host),
        "x-forwarded-host": new URL(address).host,
        "x-forwarded-proto": "http",
        "x-forwarded-for": "127.0.0.1",
      },
    });
    expect(response.headers.getSetCookie()).toEqual(["a=1", "b=2"]);
  }
});

test("tells upstreams the address that the client sees behind a further proxy", async () => {
  const address = await start(["--default", await startUpstream("web")]);
  // Of the two hosts the first is kept, wss without a port gives 443, and the ingress appends its
  // own caller to the chain of addresses.
  const headers = {
    "X-Forwarded-Host": "tavrel.example, inner.example",
    "X-Forwarded-Proto": "wss",
    "X-Forwarded-For": "10.1.2.3",
  };
  expect(await (await fetch(address, { headers })).json()).toMatchObject({
    headers: {
      "x-forwarded-host": "tavrel.example",
      "x-forwarded-proto": "wss",
      "x-forwarded-port": "443",
      "x-forwarded-for": "10.1.2.3, 127.0.0.1",
    },
  });
});

test("answers what it does not forward", async () => {
  const gone = await startUpstream("gone");
  // Three of these cannot be forwarded to: port 1 refuses the connection, ftp is not a supported
  // scheme, and "/bad" lacks its URL.
  const routes = [`/api=${gone}`, "/dead=http://127.0.0.1:1", "/ftp=ftp://127.0.0.1", "/bad"];
  const address = await start(routes.flatMap((route) => ["-r", route]));
  const statusOf = async (path: string, host = "localhost") => {
    const [response] = await once(request(address + path, { headers: { host } }).end(), "response");
    return `${response.statusCode} ${await text(response)}`;
  };
  // The foreign host is refused before routing, although /api has a backend that would answer.
  expect(await statusOf("/api", "evil.example")).toBe("403 Forbidden");
  expect(await statusOf("/other")).toBe("503 No backend configured for this route");
  expect(await statusOf("/bad")).toBe("503 No backend configured for this route");
  expect(await statusOf("/drav/health")).toBe("404 Not Found");
  expect(await statusOf("/dead")).toBe("502 Bad Gateway: connect ECONNREFUSED 127.0.0.1:1");
  expect(await statusOf("/ftp")).toBe("502 Bad Gateway: Invalid backend URL");

  const refusal = async (path: string, origin: string) => {
    const socket = new WebSocket(address.replace("http", "ws") + path, { origin });
    const [error] = await once(socket, "error");
    return error.message;
  };
  // A foreign origin still gets an HTTP answer, whereas a missing or dead backend just closes the
  // socket.
  expect(await refusal("/api", "https://evil.example")).toBe("Unexpected server response: 403");
  expect(await refusal("/other", "http://localhost")).toBe("socket hang up");
  expect(await refusal("/dead", "http://localhost")).toBe("socket hang up");
});

test("hangs up on a client that never waits for an answer", async () => {
  let answered = 0;
  const upstream = createServer((_incoming, response) => void response.end(`${(answered += 1)}`));
  const address = await start(["-d", await addressForTest(upstream.listen(0, "127.0.0.1"))]);
  const socket = connect(Number(new URL(address).port), "127.0.0.1");
  // Far more than the eight unanswered requests that one connection may have, sent without waiting
  // for any answer.
  socket.write("GET / HTTP/1.1\r\nHost: localhost\r\n\r\n".repeat(10_000));
  // The hang-up may arrive as a reset, and an error event without a listener would throw. Reading
  // on lets the socket reach its close.
  socket.resume().on("error", () => {});
  await new Promise((closed) => socket.on("close", closed));
  // Another connection must still be served after the first was cut off.
  await fetch(address);
  expect(answered).toBeLessThan(100);
});

test("refuses requests whose end is ambiguous", async () => {
  const address = await start(["--default", await startUpstream("web")]);
  const smuggled = "GET /smuggled HTTP/1.1\r\nHost: localhost\r\n\r\n";
  for (const other of ["Content-Length: 40", "Transfer-Encoding: chunked"]) {
    const socket = connect(Number(new URL(address).port), "127.0.0.1");
    // The five bytes of the body, a zero and two line ends, are also a complete chunked ending. A
    // server that trusted either reading would take the smuggled text for a second request.
    const head = `POST / HTTP/1.1\r\nHost: localhost\r\nContent-Length: 5\r\n${other}\r\n\r\n`;
    socket.write(`${head}0\r\n\r\n${smuggled}`);
    // The text is complete only when the connection ends, so a single 400 here proves that the
    // second request got no answer.
    expect(await text(socket)).toBe("HTTP/1.1 400 Bad Request\r\n\r\n");
  }
});

test("as a program, keeps the editor's key out of its log and ends when it is told to", async () => {
  const port = await findFreePort(0);
  const { command, args } = buildNodeCommand(join(import.meta.dirname, "ingress.ts"));
  const words = ["--port", String(port), "--default", "http://127.0.0.1:1"];
  const program = spawn(command, [...args, ...words]);
  onTestFinished(() => void program.kill("SIGKILL"));
  const log = text(program.stderr);
  // The banner is printed once the server listens; a request sent before that could be refused.
  await once(program.stdout, "data");
  await fetch(`http://127.0.0.1:${port}/vscode?tkn=key-of-the-editor`);
  program.kill();
  // Code 0 without a signal name shows that the program's own SIGTERM handler ended it.
  expect(await once(program, "exit")).toEqual([0, null]);
  expect(await log).toContain("/vscode -> http://127.0.0.1:1: connect ECONNREFUSED");
  expect(await log).not.toContain("key-of-the-editor");
});

test("keeps the editor's address out of Referer headers", async () => {
  const editor = await startUpstream("editor");
  const address = await start(["--default", editor, "--no-referrer-prefix", "/vscode"]);
  const policyOf = async (path: string) =>
    (await fetch(address + path)).headers.get("referrer-policy");
  expect(await policyOf("/vscode?tkn=key")).toBe("no-referrer");
  // This path shares only letters with the prefix, not a whole segment, so the upstream's policy
  // passes through.
  expect(await policyOf("/vscode-other")).toBe("unsafe-url");
});

test("adds the stack's services to the agent server's information", async () => {
  // Reassigned further down, so that one upstream can give several answers. The bodies are ASCII,
  // which makes their length in characters a correct Content-Length.
  let answer = { status: 200, body: '{"version":"1.69.0","runtime_services":null}' };
  const agent = await addressForTest(
    createServer((incoming, response) => {
      response.writeHead(answer.status, { "Content-Length": answer.body.length, "X-Own": "1" });
      response.end(incoming.method === "HEAD" ? "" : answer.body);
    }).listen(0, "127.0.0.1"),
  );
  const services = { services: { ingress: {} } };
  const address = await start(["-d", agent, "--runtime-services-info", JSON.stringify(services)]);
  const ask = (method = "GET") => fetch(`${address}/server_info?x`, { method });

  const response = await ask();
  expect(await response.json()).toEqual({ version: "1.69.0", runtime_services: services });
  expect(response.headers.get("cache-control")).toBe("no-store");
  expect(response.headers.get("x-own")).toBe("1");
  // HEAD has no body to extend and keeps the upstream's length; POST does not count as a read and
  // passes untouched.
  expect((await ask("HEAD")).headers.get("content-length")).toBe(String(answer.body.length));
  expect(await (await ask("POST")).text()).toBe(answer.body);
  // An error, a text that is not JSON and JSON that is not an object offer nothing to add to, so
  // status and body must pass as they came.
  for (const unchanged of [
    { status: 401, body: '{"detail":"Invalid session API key"}' },
    { status: 200, body: "starting" },
    { status: 200, body: "[]" },
  ]) {
    answer = unchanged;
    const passed = await ask();
    expect({ status: passed.status, body: await passed.text() }).toEqual(unchanged);
  }
});
