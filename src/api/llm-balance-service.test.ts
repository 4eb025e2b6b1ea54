import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "./backend-registry/active-backend-store.ts";
import { LlmBalanceService } from "./llm-balance-service.ts";
import { openTestAgentServer } from "./open-test-agent-server.ts";

test("reads the balance of whichever provider has one", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const answer = (status: number, body: unknown) =>
    setFaults({ method: "GET", path: "/api/llm/balance", status, body });

  await answer(200, { provider: "OpenRouter", limit: null, limit_remaining: "5", usage: 1.5 });
  expect(await LlmBalanceService.getBalance()).toEqual({
    provider: "OpenRouter",
    limit: null,
    limitRemaining: null,
    usage: 1.5,
    isFreeTier: false,
  });
  await answer(200, { usage: 1 });
  expect(await LlmBalanceService.getBalance()).toBeNull();
  await answer(404, { detail: "Not found" });
  expect(await LlmBalanceService.getBalance()).toBeNull();
  await answer(503, { detail: "Later" });
  await expect(LlmBalanceService.getBalance()).rejects.toThrow("Balance request failed with 503");
});
