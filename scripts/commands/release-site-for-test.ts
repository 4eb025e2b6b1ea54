/*
 * Serves prepared answers over https on this machine for the length of one test. It makes a
 * self-signed certificate in the given folder, listens on a free port, and records each request
 * before answering it from the map. The caller gets the list of requests, which keeps growing,
 * with the address and the variables for a child process. Call it while a test is running, since
 * the shutdown is registered with that test.
 */
import { execFileSync, spawnSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import type { IncomingHttpHeaders, ServerResponse } from "node:http";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { installSystemPackage } from "../install-system-package.ts";

type Answer = Buffer | string | ((response: ServerResponse) => void);

/** For tests: a site over https, and the environment in which a command trusts and uses it. */
export async function startReleaseSite(folder: string, answers: Map<string, Answer>) {
  if (spawnSync("openssl", ["version"]).status !== 0) installSystemPackage("openssl");
  const key = join(folder, "site-key.pem");
  const certificate = join(folder, "site-certificate.pem");
  execFileSync(
    "openssl",
    ["req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:prime256v1", "-nodes"]
      .concat(["-subj", "/CN=localhost", "-addext", "subjectAltName=DNS:localhost,IP:127.0.0.1"])
      .concat(["-keyout", key, "-out", certificate]),
    { stdio: "ignore" },
  );
  const requests: { path: string; headers: IncomingHttpHeaders }[] = [];
  const server = createServer(
    { key: readFileSync(key), cert: readFileSync(certificate) },
    ({ url: path = "", headers }, response) => {
      requests.push({ path, headers });
      // The path includes any query, so the map's keys must, too. An empty string is still an
      // answer with status 200; only a missing one gives 404.
      const answer = answers.get(path);
      if (typeof answer === "function") answer(response);
      else response.writeHead(answer === undefined ? 404 : 200).end(answer);
    },
  ).listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => {
    // Connections kept alive would otherwise hold up the close.
    server.closeAllConnections();
    server.close();
  });
  const address = `https://localhost:${(server.address() as AddressInfo).port}`;
  // Node reads the extra certificates once, as a process starts, so this helps a child and not the
  // test's own process.
  const environment = { NODE_EXTRA_CA_CERTS: certificate, RELEASE_MIRROR: address };
  return { address, requests, environment };
}
