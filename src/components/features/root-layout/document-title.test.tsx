// @vitest-environment jsdom
import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import { ExecutionStatus } from "@velquin/agent-server-client";
import { act, cleanup, render } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import { DocumentTitle } from "./document-title.tsx";

afterEach(cleanup);

/**
 * What the query function answers with. It is set before the page mounts, and replaced before a
 * refetch, to play the server's part.
 */
let record: { title: string; execution_status: string };

/** Reads the record as a conversation's page does. */
function ConversationPage() {
  const { backend, orgId } = useActiveBackend();
  // The title component only reads the cache, so something else has to fill it under the same key.
  useQuery({
    queryKey: CONVERSATION_QUERY_KEYS.detail("c", backend.id, orgId),
    queryFn: () => record,
  });
  return null;
}

test("the window's title follows the open conversation", async () => {
  const client = new QueryClient();
  const show = (conversationId: string | null) => (
    <QueryClientProvider client={client}>
      <NavigationProvider
        value={{ currentPath: "/", conversationId, isNavigating: false, navigate() {} }}
      >
        <DocumentTitle />
        {conversationId && <ConversationPage />}
      </NavigationProvider>
    </QueryClientProvider>
  );
  // Polls, since the cache tells its listeners in batches and the title changes in an effect after
  // that.
  const shows = (title: string) => vi.waitFor(() => expect(document.title).toBe(title));
  const { setExecutionStatus } = useExecutionStatusStore.getState();
  const { rerender } = render(show(null));
  await shows("Velquin");

  record = { title: "Fix flaky tests", execution_status: "running" };
  rerender(show("c"));
  await shows("🟢 Fix flaky tests | Velquin");

  // "deleting" has no emoji, so the title must go without one.
  record = { title: "Tests fixed", execution_status: "deleting" };
  // The new record reaches the cache only through a refetch, which this sets off for the mounted
  // query.
  await act(() => client.invalidateQueries());
  await shows("Tests fixed | Velquin");

  // The live status goes before the record's, which still says "deleting".
  act(() => setExecutionStatus("c", ExecutionStatus.PAUSED));
  await shows("⚪ Tests fixed | Velquin");
  // With no conversation open, neither its title nor its emoji may stay behind.
  rerender(show(null));
  await shows("Velquin");
});
