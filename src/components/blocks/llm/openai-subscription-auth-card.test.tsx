// @vitest-environment jsdom
import { screen, within } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { OpenAISubscriptionAuthCard } from "./openai-subscription-auth-card.tsx";

const press = (testId: string) => userEvent.click(screen.getByTestId(testId));
/**
 * Waits for the translation key itself as text, and only within the card, so that a toast
 * elsewhere can't satisfy it.
 */
const shows = (key: I18nKey) =>
  vi.waitFor(() => within(screen.getByTestId("openai-subscription-card")).getByText(key));

/** The card of an agent server whose subscription plays the given part. */
async function openCard(subscription: Record<string, unknown>) {
  const server = await openTestAgentServer();
  await server.play({ subscription });
  setRegisteredBackends(() => [server.backend]);
  setActiveBackendSelection({ backendId: server.backend.id, orgId: null });
  // Replaces the real window, and records the address that the card opens once the challenge has
  // arrived.
  const opened = vi.spyOn(window, "open").mockReturnValue(null);
  renderTestElement(<OpenAISubscriptionAuthCard />);
  await shows(I18nKey.SETTINGS$SUBSCRIPTION_STATUS_DISCONNECTED);
  await press("connect-subscription");
  await vi.waitFor(() => screen.getByTestId("subscription-user-code"));
  expect(opened.mock.calls[0]?.[0]).toBe("https://sign-in.example/device");
  // Counts on the server's side, so it sees the polls that were really sent, whether by the timer
  // or by the button.
  const countPolls = async () =>
    (await server.getRequests()).filter(({ path }) => path.endsWith("/device/poll")).length;
  return { countPolls, play: server.play };
}

// With one pending answer the first poll finds no connection and the second does, hence two polls.
// The code must then be gone, because success drops the challenge.
test("the card asks until the user has signed in, and can sign out again", async () => {
  const { countPolls } = await openCard({ pending_polls: 1, account_email: "me@example.com" });
  await shows(I18nKey.SETTINGS$SUBSCRIPTION_STATUS_CONNECTED);
  expect(await countPolls()).toBe(2);
  expect(screen.queryByTestId("subscription-user-code")).toBeNull();

  await press("disconnect-subscription");
  await shows(I18nKey.SETTINGS$SUBSCRIPTION_STATUS_DISCONNECTED);
});

test("after a failure only the user asks again", async () => {
  const { countPolls, play } = await openCard({ failing: true });
  await vi.waitFor(async () => expect(await countPolls()).toBe(1));
  // Longer than the card's shortest interval of one second, so that a repeated poll at that pace
  // would show in the count. The code must still be there afterwards, because a failure keeps the
  // challenge.
  await new Promise((resolve) => setTimeout(resolve, 1500));
  expect(await countPolls()).toBe(1);
  expect(screen.getByTestId("subscription-user-code").textContent).toBe("PLAY-0000");

  // The first answer is now a connection. The timer has stopped after the failure, so only the
  // button can bring the poll about.
  await play({ subscription: { pending_polls: 0 } });
  await press("finish-subscription-sign-in");
  await shows(I18nKey.SETTINGS$SUBSCRIPTION_STATUS_CONNECTED);
});
