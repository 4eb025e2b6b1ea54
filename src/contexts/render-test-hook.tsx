import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { onTestFinished } from "vitest";
import { ActiveBackendProvider } from "./active-backend-context.tsx";

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

const createWrapper =
  (queryClient: QueryClient) =>
  ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>
      <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
    </QueryClientProvider>
  );

/** Runs a hook as the page would, with the registered backends. */
export function renderTestHook<Result>(hook: () => Result, queryClient = new QueryClient()) {
  onTestFinished(cleanup);
  return renderHook(hook, { wrapper: createWrapper(queryClient) });
}

/** Shows a part of the page in the same way. */
export function renderTestElement(element: ReactNode, queryClient = new QueryClient()) {
  onTestFinished(cleanup);
  return render(element, { wrapper: createWrapper(queryClient) });
}
