// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ConfigService } from "./config-service.ts";

const verified = { openai: ["gpt-b", "gpt-z"], extra: [] };

test.each([
  [{}, []],
  [{ provider__eq: "openai" }, ["gpt-b", "gpt-z", "(gpt-a)"]],
  [{ provider__eq: "openai", verified__eq: false }, ["(gpt-a)"]],
  [{ provider__eq: "openai", query: "GPT-Z", limit: 0 }, ["gpt-z"]],
  [{ provider__eq: "openai", limit: 1 }, ["gpt-b"]],
])("an agent server's models are searched by %j", async (search, expected) => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const models = ["openai/gpt-a", "openai/gpt-b", "anthropic/c", "openai/"];
  await setFaults({ method: "GET", path: "/api/llm/models", body: { models } });
  const { items } = await ConfigService.searchModels(search, verified);
  expect(items.map(({ name, verified: isVerified }) => (isVerified ? name : `(${name})`))).toEqual(
    expected,
  );
});

test("providers with verified models come first, whatever the backend", async () => {
  const { served, getRequests } = await openTestCloud();
  const { items } = await ConfigService.searchModels({ provider__eq: "velquin", limit: 0 });
  expect(items).toContainEqual(expect.objectContaining({ free: true, default: true }));
  expect(await ConfigService.fetchVerifiedModelsByProvider()).toEqual({});
  expect((await getRequests()).map(({ query }) => query)).toEqual([
    { limit: "0", provider__eq: "velquin" },
  ]);

  setActiveBackendSelection({ backendId: served.id, orgId: null });
  const providers = await ConfigService.searchProviders({}, verified);
  expect(providers.items.slice(0, 3)).toEqual([
    { name: "openai", verified: true },
    { name: "extra", verified: true },
    { name: "anthropic", verified: false },
  ]);
});
