// @vitest-environment jsdom
import { QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, render, screen } from "@testing-library/react";
import { type Toast, useToasterStore } from "react-hot-toast";
import { createMemoryRouter, Outlet, RouterProvider } from "react-router";
import { afterEach, expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { pauseCloudSandbox } from "#/api/cloud/conversation-service.api.ts";
import { openTestCloud, startCloudConversation } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { NavigationContextProvider } from "#/hooks/page/navigation-context-provider.tsx";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { patchCachedConversation } from "#/hooks/conversations/cached-conversations.ts";
import { flushPendingTaskAttachments } from "#/hooks/sending/flush-pending-task-attachments.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { createAgentServerQueryClient } from "#/query-client-config.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { ConversationRoute } from "./conversation-route.tsx";

afterEach(cleanup);

/**
 * The provider asks for these two functions, and here they do nothing.
 */
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/**
 * Puts the text of each toast into the document, where a test's queries can find it. A message
 * that isn't plain text gives an empty paragraph.
 */
function Toasts() {
  return useToasterStore().toasts.map(({ id, message }: Toast) => (
    <p key={id}>{typeof message === "string" && message}</p>
  ));
}

/**
 * Renders the route in a router in memory, with a query client of its own, so that no cached
 * record comes over from another test. The slots are plain texts and the panel is a button that
 * calls showChat, so a test can tell which of them is on screen and can go back to the chat.
 */
function openPage(path: string, recoverAttachments: (conversationId: string) => void = () => {}) {
  const page = (
    <ConversationRoute
      launchView="The launch"
      chat="The chat"
      panel={(showChat) => <button onClick={showChat}>The panel</button>}
      recoverAttachments={recoverAttachments}
    />
  );
  const frame = (
    <NavigationContextProvider>
      <Outlet />
    </NavigationContextProvider>
  );
  // Both addresses of a conversation get the same element. The last route catches wherever else
  // the page leads, so that a test can check the path without the real screens.
  const children = [
    { path: "/conversations/:conversationId", element: page },
    { path: "/conversations/:conversationId/panel", element: page },
    { path: "*", element: "Another page" },
  ];
  const router = createMemoryRouter([{ element: frame, children }], { initialEntries: [path] });
  const queryClient = createAgentServerQueryClient();
  render(
    <QueryClientProvider client={queryClient}>
      <ActiveBackendProvider telemetry={telemetry}>
        <RouterProvider router={router} />
        <Toasts />
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  return {
    queryClient,
    router,
    // Waits for the path, since the page leaves from effects and after answers that arrive later.
    leadsTo: (to: string) => vi.waitFor(() => expect(router.state.location.pathname).toBe(to)),
  };
}

/**
 * Starts a conversation on the test cloud and pauses its sandbox before any page is open. The
 * sandbox's id is read from the cloud's own record, as the start gives back only the
 * conversation's id.
 */
async function startPausedConversation() {
  const cloud = await openTestCloud({ orgId: "org-1" });
  await cloud.setStartPlan({ outcome: "READY", step_ms: 5 });
  const id = await startCloudConversation("Errand");
  const sandboxes = `${cloud.backend.host}/api/v1/app-conversations?ids=${id}`;
  const answer = await fetch(sandboxes, { headers: { Authorization: "Bearer legacy" } });
  const [{ sandbox_id }] = await answer.json();
  await pauseCloudSandbox(sandbox_id);
  // Counts by the end of the path with this sandbox's id, so other requests to the cloud don't
  // matter.
  const countResumes = async () => {
    const requests = await cloud.getRequests();
    return requests.filter(({ path }) => path.endsWith(`${sandbox_id}/resume`)).length;
  };
  return { cloud, id, countResumes };
}

test("a paused sandbox wakes once when its conversation opens, and once for each new message", async () => {
  const { cloud, id, countResumes } = await startPausedConversation();
  const { enqueuePendingMessage } = usePendingMessageStore.getState();
  const getActivity = () => {
    // The key has to be made of the same backend, organisation and conversation as in the hook, or
    // no entries are found under it.
    const key = sessionActivityKey(cloud.backend.id, "org-1", id);
    return useSessionActivityStore.getState().entries[key]?.map(({ kind, phase }) => [kind, phase]);
  };
  // The wake-up on opening is refused. The activity then fails, and one request has been made.
  await cloud.planAnswer("POST", "*/resume", 400, { detail: "No room" });
  const { queryClient } = openPage(`/conversations/${id}`);
  await vi.waitFor(() => expect(getActivity()).toEqual([["resume", "failed"]]));
  // Fetching everything anew finds the same sandbox still paused. Its attempt has been made and no
  // message waits, so the count stays at one.
  await act(() => queryClient.invalidateQueries());
  expect(await countResumes()).toBe(1);

  await cloud.planAnswer("POST", "*/resume", 400, { detail: "No room" });
  // A new message earns a second attempt. That one is refused too, and the failure is passed on to
  // the waiting message.
  act(() => void enqueuePendingMessage({ conversationId: id, text: "Hello" }));
  await vi.waitFor(() =>
    expect(usePendingMessageStore.getState().pendingMessages).toMatchObject([{ status: "error" }]),
  );

  const [message] = usePendingMessageStore.getState().pendingMessages;
  // Sending the same message again makes another object of it, which earns a third attempt: one
  // for the opening, one for the message and one for its repetition.
  act(() => usePendingMessageStore.getState().markPendingMessageSending(message?.id ?? ""));
  await vi.waitFor(async () => expect(await countResumes()).toBe(3));
  // Without an address: jsdom fails when a socket opens.
  const woken = { sandbox_status: "RUNNING", conversation_url: null } as const;
  // The cached record now says that the sandbox runs, and this moves the activity from pending to
  // connecting.
  act(() => patchCachedConversation(queryClient, id, woken));
  await vi.waitFor(() => expect(getActivity()?.at(-1)).toEqual(["resume", "connecting"]));
});

test("a conversation that isn't the user's leads to its shared view or home", async () => {
  const cloud = await openTestCloud({ orgId: "org-1" });
  // The cloud knows no conversation of the user's under this id but answers with a shared one, so
  // the page leads to the shared view.
  await cloud.planAnswer("GET", "/api/shared-conversations", 200, [{ title: "Shared" }]);
  await openPage("/conversations/shared").leadsTo("/shared/conversations/shared");
  // The first page must be gone before the second opens, or both would render the toasts.
  cleanup();
  await openPage("/conversations/unknown").leadsTo("/conversations");
  expect(await screen.findAllByText(I18nKey.CONVERSATION$NOT_EXIST_OR_NO_PERMISSION)).toHaveLength(
    1,
  );
});

test("the address takes the id from the record when the cloud writes it in another way", async () => {
  const cloud = await openTestCloud({ orgId: "org-1" });
  await cloud.setStartPlan({ outcome: "READY", step_ms: 5 });
  const id = await startCloudConversation("Errand");
  const address = `${cloud.backend.host}/api/v1/app-conversations?ids=${id}`;
  const answer = await fetch(address, { headers: { Authorization: "Bearer legacy" } });
  const [record] = await answer.json();
  // The socket scope withholds the address of a sandbox that is starting, so no socket opens in
  // jsdom.
  const starting = { ...record, sandbox_status: "STARTING" };
  await cloud.planAnswer("GET", "/api/v1/app-conversations", 200, [starting]);
  // The address has the id without hyphens and the record has it with them. The page must take
  // over the record's form and keep the panel's part of the path.
  const { router } = openPage(`/conversations/${id.replaceAll("-", "")}/panel`);
  await vi.waitFor(() => expect(router.state.location.pathname).toBe(`/conversations/${id}/panel`));
});

test("a cloud that forgets a conversation costs nothing of what it was started with", async () => {
  await openTestCloud({ orgId: "org-1" });
  const { enqueuePendingMessage, clearPendingMessages } = usePendingMessageStore.getState();
  // The message is queued under the id of the start task, and the flush then hands it over to the
  // conversation that came of it.
  enqueuePendingMessage({ conversationId: "task-1", text: "Hello" });
  await flushPendingTaskAttachments("task-1", "forgotten");
  // As when the page is loaded again.
  clearPendingMessages();
  // The cloud has no record of this id, so the page leaves. The queue is empty by now, and the
  // text must still reach the composer at home.
  await openPage("/conversations/forgotten").leadsTo("/conversations");
  expect(useConversationStore.getState().messageToSend).toMatchObject({
    text: "Hello",
    target: "home",
  });
});

test("the page shows on its own backend only, and so does what could not be sent there", async () => {
  const { backend } = await openTestAgentServer();
  const other = { ...backend, id: "other" };
  setRegisteredBackends(() => [backend, other]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const { enqueuePendingMessage, returnPendingMessage } = usePendingMessageStore.getState();
  // Queues a message and gives it back as not sent, under the backend that is active at that
  // moment.
  const returnTo = (conversationId: string) =>
    returnPendingMessage(enqueuePendingMessage({ conversationId, text: "Hello" }));
  // One message is returned under each backend. Back on the first one, only task-1 has something
  // to recover, so the visit to task-2 adds no call.
  returnTo("task-1");
  setActiveBackendSelection({ backendId: other.id, orgId: null });
  returnTo("task-2");
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const recoverAttachments = vi.fn<(conversationId: string) => void>();
  const { router } = openPage("/conversations/task-1", recoverAttachments);
  await screen.findByText("The chat");
  await act(() => router.navigate("/conversations/task-2"));
  expect(recoverAttachments.mock.calls).toEqual([["task-1"]]);

  // The backend changes while the address stays the same. The chat must go, as task-2 was opened
  // on the first backend.
  act(() => setActiveBackendSelection({ backendId: other.id, orgId: null }));
  expect(screen.queryByText("The chat")).toBeNull();
  // An address that names the backend now active shows the chat again.
  await act(() => router.navigate("/conversations/task-2?backend=other"));
  await screen.findByText("The chat");
  // This id has the prefix of a launch, so the launch view takes the place of the chat.
  await act(() => router.navigate("/conversations/launch-1"));
  await screen.findByText("The launch");
});

test("the panel has an address of its own only where it doesn't fit beside the chat", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  // Nothing resizes a window in jsdom, so the width and the event are both set by hand. Inside
  // act, the renders that follow are done before the test goes on.
  const resize = (width: number) =>
    act(() => {
      window.innerWidth = width;
      window.dispatchEvent(new Event("resize"));
    });
  resize(800);
  // At 800 pixels the panel keeps its own address. The router in memory leaves the window's
  // history alone, so showChat finds no index there and replaces the address instead of going
  // back.
  const { router, leadsTo } = openPage("/conversations/task-1/panel");
  act(() => screen.getByText("The panel").click());
  await leadsTo("/conversations/task-1");
  await act(() => router.navigate("/conversations/task-1/panel"));
  // At 1400 pixels the panel fits beside the chat: the address falls back to the conversation's,
  // and the store keeps the panel open.
  resize(1400);
  await leadsTo("/conversations/task-1");
  expect(useConversationStore.getState().isRightPanelShown).toBe(true);
});
