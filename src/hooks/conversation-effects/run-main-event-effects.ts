import type { QueryClient } from "@tanstack/react-query";
import { dispatchClientToolCall } from "#/hooks/client-tools/dispatch-client-tool-call.ts";
import { useBrowserStore } from "#/stores/browser-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import {
  isActionEvent,
  isBrowserNavigateAction,
  isBrowserObservation,
} from "#/utils/conversations/event-guards.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { followModelSwitch } from "./follow-model-switch.ts";
import { invalidateQueriesForAction } from "./invalidate-queries-for-action.ts";
import { runSharedEventEffects } from "./shared-event-effects.ts";

type MainEventContext = { conversationId: string | null; queryClient: QueryClient };

function followBrowser(event: ConversationEvent): void {
  const { setScreenshotSrc, setUrl } = useBrowserStore.getState();
  if (isBrowserObservation(event)) {
    const { screenshot_data: image } = event.observation;
    if (!isFilledText(image)) return;
    setScreenshotSrc(image.startsWith("data:") ? image : `data:image/png;base64,${image}`);
  } else if (isBrowserNavigateAction(event) && isFilledText(event.action.url)) {
    setUrl(event.action.url);
  }
}

/** What follows from an event of the open conversation that was not in the store before. */
export function runMainEventEffects(event: ConversationEvent, context: MainEventContext): void {
  const { conversationId, queryClient } = context;
  runSharedEventEffects(event, {
    conversationId,
    sourceConversationId: conversationId,
    sourcePrefix: "",
  });
  if (conversationId) {
    if (isActionEvent(event)) invalidateQueriesForAction(event, conversationId, queryClient);
    followModelSwitch(event, conversationId, queryClient);
  }
  followBrowser(event);
  dispatchClientToolCall(event, context);
}
