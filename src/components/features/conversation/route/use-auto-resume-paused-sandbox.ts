/*
 * Asks the cloud to resume a paused sandbox and passes the outcome on to the session activity and
 * the waiting messages. An effect decides from the record and the first message being sent whether
 * an attempt is due, and hands the mutation a snapshot of it. Two refs carry state between
 * renders: one tells whether an answer still concerns the page, the other what the last attempt
 * was for. The activity begins with the request, fails with it, and moves on only when the record
 * says that the sandbox runs.
 */
import { useMutation } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { resumeCloudSandbox } from "#/api/cloud/conversation-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { shouldRetryTransientError } from "#/query-client-config.ts";
import { isSameConversation } from "#/stores/conversation-aliases.ts";
import { useEventStore } from "#/stores/event-store.ts";
import type { PendingMessage } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";

const RETRY_DELAY_MS = 10_000;

type ResumeAttempt = {
  /** Names the sandbox and where it was seen paused. */
  key: string;
  sandboxId: string;
  conversationId: string;
  activityKey: string;
  /** The message that waits for the sandbox. */
  message: PendingMessage | undefined;
  /**
   * Set to false in place when the mutation settles. The effect sees the change because its ref
   * holds the same object.
   */
  isPending: boolean;
};

const findSending = (messages: readonly PendingMessage[], conversationId: string) =>
  messages.filter(
    (message) =>
      message.status === "sending" && isSameConversation(conversationId, message.conversationId),
  );

function beginResume({ activityKey, conversationId }: ResumeAttempt): void {
  const { loadedConversationId, uiEvents } = useEventStore.getState();
  // Events still loaded for another conversation don't count, and the activity then begins without
  // an event's id.
  const lastEvent = loadedConversationId === conversationId ? uiEvents.at(-1) : undefined;
  useSessionActivityStore.getState().begin(activityKey, "resume", lastEvent?.id);
}

type PausedSandboxInput = {
  conversationId: string;
  /** Undefined while it isn't known. */
  conversation: AppConversation | null | undefined;
  hasBackendChanged: boolean;
};

/** Wakes a cloud's paused sandbox once when its conversation opens, and once for each new message. */
export function useAutoResumePausedSandbox({
  conversationId,
  conversation,
  hasBackendChanged,
}: PausedSandboxInput): void {
  const { t } = useTranslation();
  const { backend, orgId } = useActiveBackend();
  const activityKey = sessionActivityKey(backend.id, orgId, conversationId);
  // Null unless the record is this conversation's and the backend is the page's own, so a leftover
  // record wakes nothing.
  const current = conversation?.id === conversationId && !hasBackendChanged ? conversation : null;
  const isPaused = offers(backend, "sandboxes") && current?.sandbox_status === "PAUSED";
  const sandboxId = (isPaused && current.sandbox_id) || null;
  const attemptKey = sandboxId && [backend.id, orgId, conversationId, sandboxId].join(":");

  const latestKey = useRef<string | null>(null);
  // The mutation's callbacks run long after the render that started them, so they compare with
  // this ref. It is cleared when the key changes or the page closes, which makes older attempts
  // count as outdated.
  useEffect(() => {
    latestKey.current = attemptKey;
    return () => {
      latestKey.current = null;
    };
  }, [attemptKey]);

  const { mutate: resume } = useMutation({
    mutationFn: async (attempt: ResumeAttempt) => {
      // This runs before each retry too, as the page may have moved on during the delay. An
      // outdated attempt then ends without a request and without an error.
      if (latestKey.current !== attempt.key) return;
      beginResume(attempt);
      await resumeCloudSandbox(attempt.sandboxId);
    },
    retry: (failureCount, error) =>
      latestKey.current !== null && shouldRetryTransientError(failureCount, error),
    retryDelay: RETRY_DELAY_MS,
    onError: (_error, attempt) => {
      // A late failure must not mark the messages that wait for a newer attempt.
      if (latestKey.current !== attempt.key) return;
      useSessionActivityStore.getState().observe(attempt.activityKey, "ERROR");
      const { pendingMessages, markPendingMessageError } = usePendingMessageStore.getState();
      // All messages being sent here fail together, not only the one that the attempt was made
      // for, since they wait for the same sandbox.
      for (const { id } of findSending(pendingMessages, attempt.conversationId)) {
        markPendingMessageError(id, t(I18nKey.CONVERSATION$FAILED_TO_START_FROM_TASK));
      }
    },
    onSettled: (_data, _error, attempt) => {
      attempt.isPending = false;
    },
    meta: { disableToast: true },
  });

  // A message that is sent again after a failure is another object, and so gets its own attempt.
  const message = usePendingMessageStore(
    ({ pendingMessages }) => findSending(pendingMessages, conversationId)[0],
  );
  const lastAttempt = useRef<ResumeAttempt | null>(null);
  useEffect(() => {
    // Another conversation, backend or organisation forgets the last attempt, so coming back
    // counts as opening again. This stands before the return below, so it also happens where
    // nothing is paused.
    if (lastAttempt.current?.activityKey !== activityKey) lastAttempt.current = null;
    if (!attemptKey || !sandboxId) return;
    // Suppose the page opens without a message and that attempt fails. A new render alone starts
    // nothing, as no message waits. Then a message comes: it differs from the attempt's undefined,
    // so a second attempt starts. While an attempt for the same key is pending, a message starts
    // none.
    const last = lastAttempt.current;
    const isTried =
      last?.key === attemptKey && (last.isPending || !message || last.message === message);
    if (isTried) return;
    const attempt: ResumeAttempt = {
      key: attemptKey,
      sandboxId,
      conversationId,
      activityKey,
      message,
      isPending: true,
    };
    lastAttempt.current = attempt;
    resume(attempt);
  }, [attemptKey, sandboxId, conversationId, activityKey, message, resume]);

  const isRunning = current?.sandbox_status === "RUNNING";
  const isResuming = useSessionActivityStore(({ entries }) => {
    const last = entries[activityKey]?.at(-1);
    return last?.kind === "resume" && last.phase === "pending";
  });
  // An accepted request doesn't end the activity, as the sandbox may still be waking. The record's
  // status does.
  useEffect(() => {
    if (isRunning && isResuming) useSessionActivityStore.getState().observe(activityKey, "READY");
  }, [isRunning, isResuming, activityKey]);
}
