import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { fetchLatestAppVersion } from "./latest-app-version.ts";

test.each<[status: number, release: object | null, result: string]>([
  [200, { version: " 1.55.0\n" }, "1.55.0"],
  [200, { version: " " }, "Error: npm registry response missing version"],
  [200, null, "Error: npm registry response missing version"],
  [503, { version: "1.55.0" }, "Error: npm registry responded 503"],
])("a registry that answers %i with %j gives %j", async (status, release, result) => {
  const registry = createServer((request, response) => {
    const isKnown = request.url === "/@velquin/agent-tavrel/latest";
    response.writeHead(isKnown ? status : 404).end(JSON.stringify(release));
  });
  await new Promise<void>((resolve) => registry.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void registry.close());
  const address = `http://127.0.0.1:${(registry.address() as AddressInfo).port}`;
  const { signal } = new AbortController();
  expect(await fetchLatestAppVersion(signal, address).catch(String)).toBe(result);
});
