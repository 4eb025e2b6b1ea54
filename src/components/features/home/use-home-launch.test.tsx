// @vitest-environment jsdom
import { QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, renderHook } from "@testing-library/react";
import { expect, onTestFinished, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { createAgentServerQueryClient } from "#/query-client-config.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { useHomeLaunch } from "./use-home-launch.ts";

/**
 * No relay is chosen and the check lets every start pass, so it never decides the outcome here.
 */
const relay = { choice: null, check: () => true };

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

const attachments = {
  images: [new File(["image"], "shot.png", { type: "image/png" })],
  files: [],
  imagesMarkedUploadAsFile: [],
};
const content = "Look at these";

/** The home page, whose composer holds an image. */
async function openHomePage() {
  // `submit` starts nothing while no model is configured, so a profile is saved and activated
  // before the hook is rendered.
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
    // `currentPath` keeps the value from the beginning, since this object is made once. Only this
    // getter sees where `navigate` has led.
    getCurrentPath: () => path,
    navigate(target: string) {
      path = target;
      opened.push(target);
    },
  };
  onTestFinished(cleanup);
  const { result } = renderHook(() => useHomeLaunch({ place: {}, relay, onLaunch() {} }), {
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
  // The launch's id is the last segment of the path opened last: "/conversations/launch-1" gives
  // "launch-1". When nothing was opened, the empty key finds no launch.
  const getLaunch = () =>
    useConversationLaunchStore.getState().launches[opened.at(-1)?.split("/").at(-1) ?? ""];
  return {
    opened,
    getLaunch,
    /** Twice, as an impatient user does, and until it is known what becomes of it. */
    send: async () => {
      // Both calls come from the same render, so `isDisabled` can't stop the second. It ends early
      // because the first has emptied the composer, which leaves neither text nor files.
      act(() => {
        result.current.submit(` ${content}\n`);
        result.current.submit("");
      });
      // A launch is decided when it has either a target or an error. Only after that is the hook
      // awaited until it takes messages again.
      await vi.waitFor(
        () => expect(getLaunch()?.targetId ?? getLaunch()?.error).toBeTruthy(),
        10_000,
      );
      await vi.waitFor(() => expect(result.current.isDisabled).toBe(false));
    },
  };
}

const getPending = () => usePendingMessageStore.getState().pendingMessages;

test("a message is there at once, also when its start fails", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const { send, opened, getLaunch } = await openHomePage();
  await setFaults({ method: "POST", path: "/api/conversations", status: 500 });
  // Not awaited yet: `submit` runs synchronously inside, so the next lines see the state before
  // the server has answered.
  const isAnswered = send();
  // One path only, although `submit` was called twice.
  expect(opened).toEqual([expect.stringMatching(/^\/conversations\/launch-/)]);
  // The message keeps the spaces and the line break as typed; only the request's query is trimmed.
  const message = { conversationId: getLaunch()?.id, text: ` ${content}\n`, ...attachments };
  expect(getPending()).toMatchObject([message]);
  await isAnswered;
  // After the failure the message still belongs to the launch's id, and the composer isn't filled
  // again.
  expect(getPending()).toMatchObject([message]);
  expect(useConversationStore.getState().images).toEqual([]);
});

test("a cloud's start keeps the message until it has become a conversation", async () => {
  const { planAnswer } = await openTestCloud();
  const { send, getLaunch } = await openHomePage();
  // The first start is refused with 402, whose detail becomes the launch's error. The second one
  // below goes through.
  await planAnswer("POST", "/api/v1/app-conversations", 402, { detail: "No credits" });
  await send();
  expect(getLaunch()).toMatchObject({ error: "No credits" });

  // The first `send` has emptied the composer, so the image must be put in again.
  useConversationStore.getState().addAttachments(attachments);
  await send();
  const { targetId } = getLaunch() ?? {};
  // The target is a start task and not yet a conversation. The message has moved from the launch's
  // id to that of the task, and waits there with its files.
  expect(targetId).toMatch(/^task-/);
  expect(getPending().at(-1)).toMatchObject({
    ...attachments,
    conversationId: targetId,
    status: "waiting",
  });
});

test("a start that a switch of the backend stops gives its message back", async () => {
  const { backend, getRequests, setFaults } = await openTestAgentServer();
  // Both entries lead to the same server and differ only in their id, so its list of requests
  // would show a start from either.
  setRegisteredBackends(() => [backend, { ...backend, id: "other" }]);
  const { send, getLaunch } = await openHomePage();
  // Slow answers leave time to switch the backend before the start gets as far as its POST.
  await setFaults({ method: "GET", path: "/api/*", delay_ms: 50 });
  // Once the launch is gone, `send` waits for a target or an error in vain, so its rejection is
  // swallowed.
  void send().catch(() => {});
  expect(getLaunch()).toBeDefined();
  // One turn of the timers lets the start get under way before the switch.
  await new Promise((resolve) => setTimeout(resolve));
  act(() => setActiveBackendSelection({ backendId: "other", orgId: null }));
  // The selection lives outside React and would otherwise reach into the next test.
  onTestFinished(() => setActiveBackendSelection(null));
  const { messageToSend } = await vi.waitFor(() => {
    expect(getLaunch()).toBeUndefined();
    return useConversationStore.getState();
  });
  // The text comes back untrimmed and with its image, addressed to the home page's composer.
  expect(messageToSend).toMatchObject({ text: ` ${content}\n`, target: "home", attachments });
  const starts = (await getRequests()).filter(
    ({ method, path }) => method === "POST" && path === "/api/conversations",
  );
  // The start was stopped before any conversation was asked for, so giving the message back can't
  // lead to a double.
  expect(starts).toEqual([]);
});
