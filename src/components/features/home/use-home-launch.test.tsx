// @vitest-environment jsdom
import { QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, renderHook } from "@testing-library/react";
import { expect, onTestFinished, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ProfilesService } from "#/api/profiles-service.ts";
import { NavigationProvider } from "#/context/navigation-context.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { createAgentServerQueryClient } from "#/query-client-config.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import { useHomeLaunch } from "./use-home-launch.ts";

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

const attachments = {
  images: [new File(["image"], "shot.png", { type: "image/png" })],
  files: [],
  imagesMarkedUploadAsFile: [],
};
const content = "Look at these";

/** The home page, whose composer holds an image. */
async function openHomePage() {
  await ProfilesService.saveProfile("mine", {
    include_secrets: true,
    llm: { model: "any", api_key: "key" },
  });
  await ProfilesService.activateProfile("mine");
  const opened: string[] = [];
  let path = "/conversations";
  const navigation = {
    currentPath: path,
    conversationId: null,
    isNavigating: false,
    getCurrentPath: () => path,
    navigate(target: string) {
      path = target;
      opened.push(target);
    },
  };
  onTestFinished(cleanup);
  const { result } = renderHook(useHomeLaunch, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={createAgentServerQueryClient()}>
        <ActiveBackendProvider telemetry={telemetry}>
          <NavigationProvider value={navigation}>{children}</NavigationProvider>
        </ActiveBackendProvider>
      </QueryClientProvider>
    ),
  });

  const composer = useConversationStore.getState();
  onTestFinished(composer.clearAllFiles);
  composer.addAttachments(attachments);
  return {
    opened,
    /** The id that the start leads to in the end. */
    getOpenedId: () => opened.at(-1)?.split("/").at(-1) ?? "",
    leave: () => navigation.navigate("/settings"),
    /** Twice, as an impatient user does, and until the page is ready for the next message. */
    send: async () => {
      act(() => {
        result.current.submit(` ${content}\n`);
        result.current.submit("");
      });
      expect(result.current.isDisabled).toBe(true);
      await vi.waitFor(() => expect(result.current.isDisabled).toBe(false), 10_000);
    },
  };
}

const getWaiting = (taskId: string) => usePendingTaskAttachmentsStore.getState().byTaskId[taskId];

async function openLocalHomePage() {
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  return { ...(await openHomePage()), setFaults, getRequests };
}

test("a start that fails gives the text back, and the files stay", async () => {
  const { setFaults, send, opened } = await openLocalHomePage();
  await setFaults({ method: "POST", path: "/api/conversations", status: 500 });
  await send();
  expect(opened).toEqual([]);
  expect(useConversationStore.getState()).toMatchObject({
    ...attachments,
    messageRestoreIfEmpty: { text: ` ${content}\n` },
  });
});

test("a message that its new conversation doesn't get waits there for the user", async () => {
  const { setFaults, getRequests, send, opened, getOpenedId } = await openLocalHomePage();
  await setFaults({ method: "POST", path: "/api/conversations/*", status: 500 });
  await send();
  expect(opened).toHaveLength(1);
  const conversationId = getOpenedId();
  const waiting = { ...attachments, content, conversationId, recoverInConversation: true };
  expect(getWaiting(conversationId)).toMatchObject(waiting);
  const creations = (await getRequests()).filter(({ path }) => path === "/api/conversations");
  expect(creations).toHaveLength(1);
});

test("a user who has left the page is not moved", async () => {
  const { send, leave, opened } = await openLocalHomePage();
  const isSent = send();
  leave();
  await isSent;
  expect(opened).toEqual(["/settings"]);
});

test("a cloud's start is shown at once, and keeps what it was made of until it has succeeded", async () => {
  const { planAnswer } = await openTestCloud();
  const { send, getOpenedId } = await openHomePage();
  const getLaunch = () => useConversationLaunchStore.getState().launches[getOpenedId()];
  await planAnswer("POST", "/api/v1/app-conversations", 402, { detail: "No credits" });
  await send();
  expect(getLaunch()).toMatchObject({ error: "No credits", attachments });
  expect(useConversationStore.getState().images).toEqual([]);

  useConversationStore.getState().addAttachments(attachments);
  await send();
  const targetId = getLaunch()?.targetId ?? "";
  expect(getWaiting(targetId.replace(/^task-/, ""))).toMatchObject({ ...attachments, content });
  expect(usePendingMessageStore.getState().pendingMessages).toMatchObject([
    { conversationId: targetId, text: content, imageUrls: [expect.stringMatching(/^data:image/)] },
  ]);
});
