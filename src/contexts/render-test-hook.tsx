import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { onTestFinished } from "vitest";
import { ActiveBackendProvider } from "./active-backend-context.tsx";

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/** Runs a hook as the page would, with the registered backends. */
export function renderTestHook<Result>(hook: () => Result, queryClient = new QueryClient()) {
  onTestFinished(cleanup);
  return renderHook(hook, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
      </QueryClientProvider>
    ),
  });
}
