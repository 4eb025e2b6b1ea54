/*
 * Runs the balance route against a local HTTP server that plays the provider. Each case saves a
 * profile, activates it and then asks for the balance, so the activated model, key and base URL
 * decide the outcome.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { openTestSettings } from "./open-test-settings.ts";

test("the balance is OpenRouter's, and other providers have none", async () => {
  // Knows one path and one key. The 200 thus also shows that the trailing slash of `base_url`
  // isn't doubled when "/key" is added.
  const server = createServer(({ url, headers }, response) => {
    const isKnown = url === "/api/v1/key" && headers.authorization === "Bearer sk-or-1";
    response.statusCode = isKnown ? 200 : 401;
    response.end(JSON.stringify({ data: { label: "sk-or…", usage: 2.5, limit: null } }));
  }).listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const base_url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/api/v1/`;

  const { call } = await openTestSettings();
  const balanceWith = async (llm: Record<string, string>) => {
    await call("POST /api/profiles/mine", { llm: { base_url, ...llm } });
    await call("POST /api/profiles/mine/activate");
    return call("GET /api/llm/balance");
  };
  // No profile has been activated yet.
  expect(await call("GET /api/llm/balance")).toMatchObject({ status: 404 });
  expect(await balanceWith({ model: "openrouter/a/b", api_key: "sk-or-1" })).toEqual({
    provider: "OpenRouter",
    limit: null,
    limit_remaining: null,
    usage: 2.5,
    is_free_tier: false,
  });
  // Not 401, which would mean a wrong session key.
  const refused = await balanceWith({ model: "openrouter/a/b", api_key: "sk-or-2" });
  expect(refused).toMatchObject({ status: 502 });
  // The key is the one that the server accepts; the model's prefix alone makes the difference.
  const other = await balanceWith({ model: "openai/gpt", api_key: "sk-or-1" });
  expect(other).toMatchObject({ status: 404 });
});
