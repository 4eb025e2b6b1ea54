import { expect, test } from "vitest";
import {
  applySessionKeyPolicy,
  isCrossOriginHttpRequest,
  isForeignLoopbackRequest,
  isLoopbackBind,
  resolveBindHost,
} from "./bind-host.ts";

test("knows loopback addresses", () => {
  const loopback = ["127.0.0.1", "127.255.255.255", "127.000.0.1", "::1", "[::1]", " LOCALHOST "];
  const others = [
    "127.256.0.1",
    "127.1",
    "0.0.0.0",
    "::",
    "localhost.",
    "0:0:0:0:0:0:0:1",
    "",
    null,
  ];
  expect(loopback.filter((host) => !isLoopbackBind(host))).toEqual([]);
  expect(others.filter(isLoopbackBind)).toEqual([]);
});

const env = { VQ_ALLOWED_HOSTS: " Tunnel.Example , ported.example:443," };

test.each<[outcome: "passes" | "refused", head: string, host?: string, origin?: string]>([
  ["passes", "GET", "localhost:8000"],
  ["passes", "GET", "127.1:8000"],
  ["passes", "GET", "[::1]:8000"],
  ["passes", "GET", "svc_1.app.localhost:8000"],
  ["passes", "GET", "tunnel.example"],
  ["refused", "GET", "ported.example:443"],
  ["refused", "GET", "evil.example"],
  ["refused", "GET", "localhost.evil.example"],
  ["refused", "GET", "10.0.0.5:8000"],
  ["refused", "GET", "localhost.:8000"],
  ["refused", "GET", "evil@127.0.0.1"],
  ["refused", "GET", "127.0.0.1:8000/x"],
  ["refused", "GET", "localhost, evil.example"],
  ["refused", "GET", "localhost:65536"],
  ["refused", "GET"],
  ["passes", "GET", "localhost", "https://evil.example"],
  ["refused", "POST", "localhost", "https://evil.example"],
  ["refused", "UPGRADE", "localhost", "https://evil.example"],
  ["refused", "POST", "localhost", "null"],
  ["refused", "POST", "localhost", ""],
  ["refused", "POST", "localhost", "http://user@localhost"],
  ["refused", "POST", "localhost", "file://localhost"],
  ["passes", "POST", "localhost:8000", "http://127.0.0.1:3001"],
  ["passes", "POST", "localhost", "https://tunnel.example"],
  ["passes", "POST", "localhost"],
  ["passes", "UPGRADE", "localhost"],
])("on loopback %s: %s, host %s, origin %s", (outcome, head, host, origin) => {
  const upgrade = head === "UPGRADE";
  const request = { method: upgrade ? "GET" : head, headers: { host, origin } };
  const isForeign = (bindHost: string) =>
    isForeignLoopbackRequest(request, bindHost, { upgrade, env });
  expect(isForeign("127.0.0.1")).toBe(outcome === "refused");
  expect(isForeign("0.0.0.0")).toBe(false);
});

test("compares the origin of a request with its host, ports included", () => {
  const isCross = (origin: string | undefined, host: string) =>
    isCrossOriginHttpRequest({ headers: { origin, host } });
  expect(isCross(undefined, "localhost:8000")).toBe(false);
  expect(isCross("http://localhost:8000", "LOCALHOST:8000")).toBe(false);
  expect(isCross("https://localhost:8000", "localhost:8000")).toBe(false);
  expect(isCross("http://localhost", "localhost:80")).toBe(false);
  expect(isCross("http://localhost:8000", "127.0.0.1:8000")).toBe(true);
  expect(isCross("null", "localhost:8000")).toBe(true);
});

test.each<[outcome: "shown" | "withheld", host: string, allowedHosts?: string, optIn?: boolean]>([
  ["shown", "127.0.0.1"],
  ["shown", "127.0.0.1", " , "],
  ["withheld", "127.0.0.1", "tunnel.example"],
  ["shown", "127.0.0.1", "tunnel.example", true],
  ["withheld", "0.0.0.0"],
  ["shown", "0.0.0.0", "", true],
])("the page's session key is %s on %s, open to %s", (outcome, host, allowedHosts, optIn) => {
  const warnings: string[] = [];
  const policy = applySessionKeyPolicy({
    host,
    sessionApiKey: "key",
    allowLanSessionKey: optIn,
    env: { VQ_ALLOWED_HOSTS: allowedHosts },
    warn: (message) => warnings.push(message),
  });
  const isWithheld = outcome === "withheld";
  expect(policy).toEqual({
    sessionApiKey: isWithheld ? null : "key",
    authRequired: isWithheld,
    strippedSessionKey: isWithheld,
  });
  expect(warnings).toHaveLength(isWithheld ? 1 : 0);
});

test("prefers the flag's bind address to the environment's", () => {
  expect(resolveBindHost(" 0.0.0.0 ", "::")).toBe("0.0.0.0");
  expect(resolveBindHost(" ", " :: ")).toBe("::");
  expect(resolveBindHost()).toBe("127.0.0.1");
});
