// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render } from "@testing-library/react";
import { expect, onTestFinished, test, vi } from "vitest";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { readTurn } from "#/api/conversation-service/open-test-conversation.ts";
import { flushPendingTaskAttachments } from "#/hooks/sending/flush-pending-task-attachments.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { ActiveBackendProvider } from "./active-backend-context.tsx";
import { PendingTaskAttachmentWatchers } from "./pending-task-attachment-watchers.tsx";

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/** What the user has written for the start. */
const write = (taskId: string) =>
  usePendingMessageStore.getState().enqueuePendingMessage({
    conversationId: `task-${taskId}`,
    text: "Look",
    images: [new File(["red"], "a.png", { type: "image/png" })],
    status: "waiting",
  });
const getPending = () => usePendingMessageStore.getState().pendingMessages;

async function startOnCloud() {
  const cloud = await openTestCloud();
  await cloud.setStartPlan({ outcome: "READY", step_ms: 5 });
  const { id } = await AgentServerConversationService.createConversation({});
  return { ...cloud, taskId: id };
}

async function waitForConversation(taskId: string): Promise<string> {
  return vi.waitFor(async () => {
    const task = await AgentServerConversationService.getStartTask(taskId);
    if (!task?.app_conversation_id) throw new Error(task?.status);
    return task.app_conversation_id;
  }, 10_000);
}

test("a start's first message is sent once, whoever notices first that it can be", async () => {
  const { taskId } = await startOnCloud();
  write(taskId);
  onTestFinished(cleanup);
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ActiveBackendProvider telemetry={telemetry}>
        <PendingTaskAttachmentWatchers />
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  const id = await waitForConversation(taskId);
  await Promise.all([
    flushPendingTaskAttachments(`task-${taskId}`, id),
    flushPendingTaskAttachments(`task-${taskId}`, id),
  ]);
  await vi.waitFor(() => expect(getPending()).toEqual([]));
  const sent = (await readTurn(id)).filter(({ source }) => source === "user");
  expect(sent).toMatchObject([
    {
      llm_message: {
        content: [
          { type: "text", text: "Look" },
          { type: "image", image_urls: [`data:image/png;base64,${btoa("red")}`] },
        ],
      },
    },
  ]);
}, 20_000);

test("a message that can't be sent is kept for the user", async () => {
  const { taskId, served } = await startOnCloud();
  const id = await waitForConversation(taskId);
  write(taskId);
  setActiveBackendSelection({ backendId: served.id, orgId: null });
  await flushPendingTaskAttachments(`task-${taskId}`, id);
  expect(getPending()).toMatchObject([{ conversationId: id, text: "Look", status: "returned" }]);
});
