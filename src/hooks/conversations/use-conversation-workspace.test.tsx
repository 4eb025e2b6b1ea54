// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { useConversationWorkspace } from "./use-conversation-workspace.ts";

afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

test("tells why no folder can be attached, and forgets it on another backend", async () => {
  const { backend, setInfo } = await openTestAgentServer();
  await setInfo({ conversation_runtime: "docker", available_conversation_runtimes: ["docker"] });
  setRegisteredBackends(() => [backend]);

  const queryClient = new QueryClient();
  const { result } = renderHook(useConversationWorkspace, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
      </QueryClientProvider>
    ),
  });
  await vi.waitFor(() => {
    expect(result.current).toMatchObject({ isolated: true, dockerSelectable: true });
    expect(result.current.unsupportedMessage).toBeTruthy();
  }, 10_000);

  act(() => setRegisteredBackends(() => [{ ...backend, id: "cloud", kind: "cloud" }]));
  expect(result.current).toEqual({
    isolated: false,
    dockerSelectable: false,
    serverInfoLoading: false,
    unsupportedMessage: null,
  });
});
