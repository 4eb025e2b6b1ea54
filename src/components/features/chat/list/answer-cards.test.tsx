// @vitest-environment jsdom
import { QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { ConversationClient } from "@velquin/agent-server-client";
import { expect, onTestFinished, test, vi } from "vitest";
import { EventService } from "#/api/event-service.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import {
  registerTestBackend,
  startTestConversation,
} from "#/contexts/conversation-websocket/open-test-page.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { createAgentServerQueryClient } from "#/query-client-config.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { Messages } from "./messages.tsx";

/**
 * The provider wants these two methods; here they do nothing.
 */
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };
/**
 * Tries the check again while it throws or rejects, until a time limit.
 */
const eventually = (check: () => unknown) => vi.waitFor(check);

/** Without the user's messages, which measure themselves: only a browser can do that. */
function Chat() {
  const { events, uiEvents } = useEventStore();
  const messages = uiEvents.toArray().filter(({ source }) => source !== "user");
  return <Messages messages={messages} allEvents={events.toArray()} />;
}

/** The messages of a conversation whose agent needs the user. */
async function openChat(script: string, status: string) {
  const { backend, setFaults } = await openTestAgentServer();
  const { id } = await startTestConversation(await registerTestBackend(backend));
  const client = new ConversationClient({ host: backend.host, apiKey: backend.apiKey });
  const getStatus = async () => (await client.getConversation(id)).execution_status;
  const content = [{ type: "text" as const, text: `play: ${script}` }];
  await client.sendEvent(id, { role: "user", content }, { run: true });
  // The history is read just once below, so the agent must have reached its status first, or the
  // question could be missing from it.
  await eventually(async () => expect(await getStatus()).toBe(status));

  // Empties the store for this conversation before filling it, so that nothing of an earlier test
  // is left. The store is shared by the tests of this file.
  useEventStore.getState().clearEventsForConversation(id);
  const { items } = await EventService.searchEvents(id, null, null);
  useEventStore.getState().addEvents(items);
  const navigation = {
    currentPath: `/conversations/${id}`,
    conversationId: id,
    isNavigating: false,
    navigate() {},
  };
  // Registered before the render, so the page is taken down even when a check fails halfway.
  onTestFinished(cleanup);
  render(
    <QueryClientProvider client={createAgentServerQueryClient()}>
      <ActiveBackendProvider telemetry={telemetry}>
        <NavigationProvider value={navigation}>
          <Chat />
        </NavigationProvider>
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  // Makes one POST to the conversation fail with the given status. The delay keeps the request on
  // its way for a moment, as on a real network, and `times: 1` lets a later one through.
  const failNext = (path: string, status: number) =>
    setFaults({
      method: "POST",
      path: `/api/conversations/${id}/${path}`,
      status,
      times: 1,
      delay_ms: 300,
    });
  return { failNext };
}

// After the 500 the question stays open, so the second click finds the same button. After the 429
// the card counts as answered: the form gives way to the list, in which the options are no
// buttons.
test("an answer is sent again after a failure, but not when the server has kept it", async () => {
  const { failNext } = await openChat("ask", "finished");
  const user = userEvent.setup();
  // The button's name also holds the recommended mark and the consequence, hence a match on its
  // beginning alone.
  const answer = async () => user.click(await screen.findByRole("button", { name: /^Red/ }));

  await failNext("ask_user/*", 500);
  await answer();
  await screen.findByText(I18nKey.ASK_USER$SEND_FAILED);
  await failNext("ask_user/*", 429);
  await answer();
  await screen.findByText(I18nKey.ASK_USER$SAVED_NOT_RUNNING);
  expect(screen.getByText(I18nKey.ASK_USER$ANSWERED)).toBeTruthy();
  expect(screen.queryByRole("button", { name: /^Red/ })).toBeNull();
});

test("an answer that is being written outlasts its row, which goes when it is out of view", async () => {
  await openChat("ask", "finished");
  const user = userEvent.setup();
  const getField = () => screen.findByLabelText(I18nKey.ASK_USER$YOUR_WORDS);
  await user.type(await getField(), "Green, but");

  // Taken before the store is cleared, to be put back afterwards.
  const { events, loadedConversationId } = useEventStore.getState();
  // Clearing removes the card together with its component state, as scrolling it out of view
  // would. The text can come back only from a place outside of the component, which is the drafts
  // store.
  act(() => useEventStore.getState().clearEventsForConversation(loadedConversationId));
  expect(screen.queryByTestId("ask-user-card")).toBeNull();
  act(() => useEventStore.getState().addEvents(events.toArray()));
  expect(await getField()).toHaveProperty("value", "Green, but");
});
