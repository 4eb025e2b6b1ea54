import type { ConversationEvent } from "@velquin/agent-server-client";
import { setTimeout as sleep } from "node:timers/promises";
import { expect } from "vitest";
import { subscribeTabSelection } from "#/hooks/client-tools/tavrel-ui.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { usePendingSecretRequestStore } from "#/stores/pending-secret-request-store.ts";

/** How often each text occurs. */
export function countTexts(texts: readonly string[]): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const text of texts) counts[text] = (counts[text] ?? 0) + 1;
  return counts;
}

/** Twice as long as the page takes to see that no other window carries out a call. */
const CALL_DELAY_MS = 100;

const readErrors = (events: readonly ConversationEvent[]) =>
  events.flatMap((event) => (event.kind === "ConversationErrorEvent" ? [event.detail] : []));

/** Notes what the agent's events make the page do. */
export function watchEffects() {
  const openedTabs: string[] = [];
  const shownErrors: string[] = [];
  const stopWatching = [
    subscribeTabSelection(() => openedTabs.push(useConversationStore.getState().selectedTab ?? "")),
    useErrorMessageStore.subscribe(({ errorMessage }) => {
      if (errorMessage) shownErrors.push(errorMessage);
    }),
  ];

  return {
    /**
     * Each event after the past has had its effect once, and the past has had none. The page carries
     * out no calls of a planner.
     */
    async expectOnce(
      history: readonly ConversationEvent[],
      pastLength: number,
      isPlanner: boolean,
    ): Promise<void> {
      await sleep(CALL_DELAY_MS);
      const news = history.slice(pastLength);
      const calls = (isPlanner ? [] : news).flatMap((event) =>
        event.kind === "ActionEvent" ? [event.action] : [],
      );
      const tabs = calls.flatMap(({ tab }) => (typeof tab === "string" ? [tab] : []));
      expect(countTexts(openedTabs), "opened tabs").toEqual(countTexts(tabs));

      const errors = new Set(readErrors(history));
      const shown = shownErrors.filter((error) => errors.has(error));
      expect(countTexts(shown), "shown errors").toEqual(countTexts(readErrors(news)));

      const { requests } = usePendingSecretRequestStore.getState();
      const secrets = calls.filter(({ kind }) => kind === "ClientAction_request_secret");
      expect(requests.length, "secret requests").toBe(secrets.length);
    },
    stop(): void {
      for (const stop of stopWatching) stop();
      usePendingSecretRequestStore.setState({ requests: [] });
      useErrorMessageStore.getState().removeErrorMessage();
    },
  };
}
