// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { markSlackInviteOpened } from "./use-checklist-completion.ts";
import { useSidebarOnboardingChecklist } from "./use-sidebar-onboarding-checklist.ts";

// Runs the hook against a test agent server and compares the ticked ids after each step, including
// steps that must not tick anything and a change of backend that takes ticks away.
test("what the user does ticks the items off, on the backend where it was done", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [{ ...backend, id: "first" }]);
  const queryClient = new QueryClient();
  const { result } = renderTestHook(() => useSidebarOnboardingChecklist(), queryClient);
  // Refetches all queries, then polls until the ticked ids equal the given ones in the order of
  // the checklist. A missing id fails as much as an extra one, and no arguments means that nothing
  // is ticked.
  const shows = async (...ids: string[]) => {
    await act(() => queryClient.invalidateQueries());
    await vi.waitFor(() => {
      const { items } = result.current;
      expect(items.filter(({ isComplete }) => isComplete).map(({ id }) => id)).toEqual(ids);
    }, 5000);
  };
  await shows();

  // An ordinary API key is no subscription credential, so it leaves the list as it was; the secret
  // after it is one.
  await SecretsService.createSecret("OPENAI_API_KEY", "key");
  await shows();
  await SecretsService.createSecret("CODEX_AUTH_JSON", "{}");
  await SettingsService.createMcpServer("search", {
    transport: "http",
    url: "https://search.example",
  });
  await shows("configure-subscription-agent", "connect-mcp");
  act(markSlackInviteOpened);
  await shows("configure-subscription-agent", "connect-mcp", "join-slack");

  // The list reports a total of 1 from the start, but schedule-task is ticked only when health
  // turns from "starting" to "ok".
  const health = { method: "GET", path: "/api/automation/health", status: 200 };
  const body = { automations: [{ id: "a" }], total: 1 };
  const list = { method: "GET", path: "/api/automation/v1", status: 200, body };
  await setFaults({ ...health, body: { status: "starting" } }, list);
  await shows("configure-subscription-agent", "connect-mcp", "join-slack");
  await setFaults({ ...health, body: { status: "ok" } }, list);
  await shows("configure-subscription-agent", "connect-mcp", "schedule-task", "join-slack");

  // The ticks from secrets, MCP servers and automations belong to the earlier backend and are gone
  // after this, while join-slack stays, being a browser flag.
  await act(() => openTestConversation());
  await shows("configure-llm", "start-conversation", "join-slack");
  // For trying things out, without a key.
  const llm = { model: "rehearsal/rehearsal" };
  // With this model in the profile, useHasLlm returns false before it looks for a key, so
  // configure-llm loses its tick.
  await ProfilesService.saveProfile("default", { llm, include_secrets: true });
  await shows("start-conversation", "join-slack");
});
