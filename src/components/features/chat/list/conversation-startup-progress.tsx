/*
 * Shows how far the start of a conversation has come and, when it fails, the error with the ways
 * out that the caller offers. If the session store knows a session for this conversation, the last
 * one is drawn as a group without steps; otherwise a single line is made from `status`. That line
 * collects its past labels in component state, so it has to stay mounted during one start and be
 * mounted anew for the next.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { getRuntimeStatusKey } from "#/utils/conversations/agent-status-labels.ts";
import { BusySign } from "../steps/busy-sign.tsx";
import { DisclosureButton } from "./disclosure-button.tsx";
import { EventGroup } from "./event-group.tsx";
import { SessionActivityDetails } from "./session-activity-details.tsx";
import { useSessionActivity } from "./use-session-activity.ts";

/**
 * No status means that the start task is still being asked for. `READY` gets a label of its own
 * here, and the other statuses share theirs with the rest of the application.
 */
function getLabel(status: string | undefined): I18nKey {
  if (!status) return I18nKey.HOME$CREATING_CONVERSATION;
  return status === "READY" ? I18nKey.CHAT_INTERFACE$CONNECTING : getRuntimeStatusKey(status);
}

/** What the steps were called so far, each once. */
function useHistory(label: I18nKey): readonly I18nKey[] {
  const [history, setHistory] = useState<readonly I18nKey[]>([label]);
  // Setting state while rendering makes React render again at once, before anything is painted.
  // The check ends that loop and drops repeats: the labels A, B, A give [A, B].
  if (!history.includes(label)) setHistory([...history, label]);
  return history;
}

function ProgressLine({ label, isBusy }: { label: I18nKey; isBusy: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const history = useHistory(label);
  const [isOpen, setIsOpen] = useState(false);
  // Not being busy means failure here, as the caller clears `isBusy` only for an error. The label
  // still enters the history, but the title says that something went wrong.
  const title = t(isBusy ? label : I18nKey.COMMON$ERROR);
  // The plain line is hidden from screen readers because the status element has the same text.
  // From the second label on there is something to unfold, and a button takes its place.
  return (
    <div>
      {/* Always the same element, and not in a button: only so are its changes read out. */}
      <span role="status" className="sr-only">
        {title}
      </span>
      {history.length < 2 ? (
        <div aria-hidden className="text-muted flex items-center gap-1.5 py-0.5 text-sm">
          {isBusy && <BusySign />}
          <div className="truncate">{title}</div>
        </div>
      ) : (
        <DisclosureButton
          title={title}
          isOpen={isOpen}
          isBusy={isBusy}
          aria-busy={isBusy}
          aria-label={t(isOpen ? I18nKey.BUTTON$COLLAPSE : I18nKey.BUTTON$EXPAND)}
          onClick={() => setIsOpen(!isOpen)}
        />
      )}
      {isOpen && (
        <ul className="border-border-subtle text-muted ms-1.5 border-s ps-4 text-sm">
          {history.map((step) => (
            <li key={step}>{t(step)}</li>
          ))}
        </ul>
      )}
    </div>
  );
}

/** How far a conversation is that isn't there yet. One for each start. */
export function ConversationStartupProgress({
  status,
  error,
  onEdit,
  editLabel,
  onRetry,
}: {
  /** Of the start task; none while it is still being asked for. */
  status?: string;
  error?: string;
  /**
   * Offered only together with an error, like `onRetry`; without an error neither button is drawn.
   */
  onEdit?: () => void;
  editLabel?: string;
  onRetry?: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useOptionalConversationId();
  const { key, sessions } = useSessionActivity(conversationId);
  const latest = sessions.at(-1);
  // The error is known to the caller and not to the store, so a copy of the session is marked as
  // failed and the stored one stays as it is.
  const session = latest && (error ? { ...latest, phase: "failed" as const } : latest);

  // `isLive` can be false because the phase of the session already decides whether the group looks
  // busy. Folding writes to the session store, whose flag the groups in the conversation read as
  // well.
  return (
    <div data-testid="startup-progress" className="flex flex-col gap-2">
      {session ? (
        <EventGroup
          row={{ kind: "group", steps: [], startIndex: 0, reasoning: [], session }}
          isLive={false}
          isOpen={session.open}
          onOpenChange={(isOpen) =>
            useSessionActivityStore.getState().setOpen(key, session.id, isOpen)
          }
        >
          <SessionActivityDetails session={session} nested={false} />
        </EventGroup>
      ) : (
        <ProgressLine label={getLabel(status)} isBusy={!error && status !== "ERROR"} />
      )}
      {error && (
        <p role="alert" className="text-danger text-sm wrap-break-word whitespace-pre-wrap">
          {error}
        </p>
      )}
      {error && (onEdit || onRetry) && (
        <div className="flex gap-3 text-sm font-medium">
          {onEdit && (
            <button type="button" onClick={onEdit} className="cursor-pointer hover:underline">
              {editLabel ?? t(I18nKey.BUTTON$EDIT)}
            </button>
          )}
          {onRetry && (
            <button type="button" onClick={onRetry} className="cursor-pointer hover:underline">
              {t(I18nKey.CHAT_INTERFACE$MESSAGE_RETRY)}
            </button>
          )}
        </div>
      )}
    </div>
  );
}
