// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, renderHook, waitFor } from "@testing-library/react";
import { type ReactNode, useState } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import {
  getConversationState,
  setPendingTaskDraft,
} from "#/utils/conversations/conversation-local-storage.ts";
import { useStartTaskHandoff } from "./use-start-task-handoff.ts";

/**
 * The `waitFor` helpers give up after one second by default, which may be too short for a start
 * task and the hand-off after it.
 */
const LONG = { timeout: 10_000 };
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/** The page of a conversation, which follows the hand-off to another one. */
function openPage(firstId: string) {
  const queryClient = new QueryClient();
  // Does nothing until `Page` has rendered and put its state setter here, which lets a test change
  // the page from outside.
  let leave = (_conversationId: string) => {};
  const opened: string[] = [];
  function Page({ children }: { children: ReactNode }) {
    const [conversationId, setConversationId] = useState(firstId);
    leave = setConversationId;
    // Notes the full target for the assertions and then follows it, so that the hook renders again
    // under the new id as it would after a real navigation.
    const navigate = (target: string) => {
      opened.push(target);
      // The id is the last part of the path, without the query: "/conversations/abc?backend=cloud"
      // gives "abc". The base address merely lets a relative target be parsed.
      setConversationId(new URL(target, "http://page").pathname.split("/").at(-1) ?? "");
    };
    const currentPath = `/conversations/${conversationId}`;
    return (
      <QueryClientProvider client={queryClient}>
        <ActiveBackendProvider telemetry={telemetry}>
          <NavigationProvider
            value={{ conversationId, currentPath, navigate, isNavigating: false }}
          >
            {children}
          </NavigationProvider>
        </ActiveBackendProvider>
      </QueryClientProvider>
    );
  }
  // Registered with the running test, so `openPage` must be called from within one.
  onTestFinished(cleanup);
  const { result } = renderHook(useStartTaskHandoff, { wrapper: Page });
  return { result, opened, leave: (conversationId: string) => leave(conversationId) };
}

async function startTask(outcome: "READY" | "ERROR") {
  const { setStartPlan } = await openTestCloud();
  // The plan has to be set before the conversation is created, since it decides how that start
  // ends.
  await setStartPlan({ outcome, step_ms: 20, detail: "No sandbox" });
  const { id } = await AgentServerConversationService.createConversation({
    initialUserMsg: "Hello",
    plugins: [{ source: "github:acme/tools" }],
    metadata: { selected_repository: "acme/app", git_provider: "github" },
  });
  // This is the id of the start task, not of a conversation. Pages address it with the prefix
  // "task-".
  return id;
}

const { enqueuePendingMessage, clearPendingMessages } = usePendingMessageStore.getState();

test("a page moves on to the conversation, with the message and the draft that wait for it", async () => {
  const taskId = await startTask("READY");
  const { result, opened } = openPage(`task-${taskId}`);
  onTestFinished(clearPendingMessages);
  // The message waits under the id of the page, with its prefix, but the draft under the bare task
  // id. The hand-off has to find both.
  enqueuePendingMessage({ conversationId: `task-${taskId}`, text: "Hello" });
  setPendingTaskDraft(taskId, "Then release it");

  await waitFor(() => expect(opened).toHaveLength(1), LONG);
  await waitFor(() => expect(result.current.conversationId).not.toBeNull());
  const { conversationId } = result.current;
  // The target names the backend too, and a single entry shows that the page moved once.
  expect(opened).toEqual([`/conversations/${conversationId}?backend=cloud`]);
  expect(usePendingMessageStore.getState().pendingMessages).toMatchObject([
    { conversationId, text: "Hello" },
  ]);
  expect(getConversationState(conversationId ?? "").draftMessage).toBe("Then release it");
  // What the request left out, such as the branch or a plugin's ref, is expected as an explicit
  // null: `toEqual` would not accept a missing field in its place.
  expect(getStoredConversationMetadata(conversationId ?? "")).toEqual({
    selected_repository: "acme/app",
    selected_branch: null,
    git_provider: "github",
    plugins: [{ source: "github:acme/tools", ref: null, repo_path: null }],
  });
  // The activity is filed under the new conversation's id, with the same backend and no
  // organization.
  const key = sessionActivityKey("cloud", null, conversationId ?? "");
  const [activity] = useSessionActivityStore.getState().entries[key] ?? [];
  expect(activity).toMatchObject({ kind: "initialize", phase: "connecting" });
});

test("a page stays with a task that has failed, and tells why", async () => {
  const taskId = await startTask("ERROR");
  const { result, opened } = openPage(`task-${taskId}`);
  await waitFor(() => expect(result.current.taskStatus).toBe("ERROR"), LONG);
  expect(result.current.taskDetail).toBe("No sandbox");
  // The page has seen the failure by now, so an empty list means that it did not navigate because
  // of it.
  expect(opened).toEqual([]);
});

test("whoever comes back to a start finds the conversation that it has become", async () => {
  const taskId = await startTask("READY");
  // The page begins at a conversation that has nothing to do with the task, so the hook is mounted
  // while the task runs but isn't looking at it.
  const { opened, leave } = openPage("another");
  // Asks the service directly until the task is ready. The hand-off below therefore starts from a
  // finished task and can't depend on seeing it change.
  await vi.waitFor(async () => {
    const task = await AgentServerConversationService.getStartTask(taskId);
    expect(task?.status).toBe("READY");
  }, LONG);
  expect(opened).toEqual([]);
  // Moves the mounted page to the task without `navigate`, so `opened` holds just what the hook
  // itself asks for.
  act(() => leave(`task-${taskId}`));
  await waitFor(() => expect(opened).toHaveLength(1), LONG);
});
