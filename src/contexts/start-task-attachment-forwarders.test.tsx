// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render } from "@testing-library/react";
import { expect, onTestFinished, test, vi } from "vitest";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { readTurn } from "#/api/conversation-service/open-test-conversation.ts";
import { flushPendingTaskAttachments } from "#/hooks/sending/flush-pending-task-attachments.ts";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import { ActiveBackendProvider } from "./active-backend-context.tsx";
import { PendingTaskAttachmentWatchers } from "./start-task-attachment-forwarders.tsx";

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };
const message = {
  orgId: null,
  content: "Look",
  images: [new File(["red"], "a.png", { type: "image/png" })],
  files: [],
  imagesMarkedUploadAsFile: [],
};
const { setPendingTaskAttachments } = usePendingTaskAttachmentsStore.getState();
const getEntry = (taskId: string) => usePendingTaskAttachmentsStore.getState().byTaskId[taskId];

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
  const { taskId, backend } = await startOnCloud();
  setPendingTaskAttachments(taskId, { ...message, backendId: backend.id });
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
    flushPendingTaskAttachments(taskId, id),
    flushPendingTaskAttachments(taskId, id),
  ]);
  expect(getEntry(taskId)).toBeUndefined();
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
  const { taskId, backend, served } = await startOnCloud();
  const id = await waitForConversation(taskId);
  setPendingTaskAttachments(taskId, { ...message, backendId: backend.id });
  setActiveBackendSelection({ backendId: served.id, orgId: null });
  const failure = "CONVERSATION$START_ENVIRONMENT_CHANGED";
  for (let attempt = 0; attempt < 2; attempt++) {
    await expect(flushPendingTaskAttachments(taskId, id)).rejects.toThrow(failure);
  }
  const recovery = { conversationId: id, error: failure, recoverInConversation: true };
  expect(getEntry(taskId)).toEqual({ ...message, ...recovery, backendId: backend.id });
});
