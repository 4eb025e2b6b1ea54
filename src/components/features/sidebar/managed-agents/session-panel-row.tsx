/*
 * Renders one session of an agent as a button with a status dot, a name and, at its end, a spinner
 * or the time since the last activity. The connect stage is read from the launcher first and then
 * passed to useSessionMeta, which yields the labels and the phase. The current session's row stays
 * enabled even if the session isn't connectable, shows no time, and adds a button for a new chat
 * and the list of conversations below.
 */
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { DravSession } from "#/api/drav/drav-records.ts";
import { isConnectableSession } from "#/api/drav/sessions.ts";
import { IconButton } from "#/components/blocks/managed-agents/icon-button.tsx";
import { SessionStatusDot } from "#/components/blocks/managed-agents/session-status-dot.tsx";
import { Spinner } from "#/components/blocks/managed-agents/spinner.tsx";
import {
  getConnectStage,
  useSessionMeta,
} from "#/components/blocks/managed-agents/use-session-meta.ts";
import type { DravLauncher } from "#/hooks/drav/use-launch-drav-session.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { cn } from "#/utils/cn.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import { DravSessionConversationList } from "./session-conversation-list.tsx";

type DravSessionPanelRowProps = {
  session: DravSession;
  /** The user is in it. */
  isCurrent: boolean;
  /**
   * While isBusy holds, the session button is disabled, on the current row too. What it is
   * connecting decides the stage of this row.
   */
  launcher: DravLauncher;
  /** Of the current session. */
  conversations: AppConversation[];
  /**
   * Called by a click on the row while isCurrent holds; otherwise the same button calls onOpen.
   */
  onOpenCurrent: () => void;
  /**
   * Reached for connectable sessions only, since the button is disabled for the others that aren't
   * current.
   */
  onOpen: () => void;
  /**
   * Offered on the current row alone.
   */
  onNewChat: () => void;
};

/** A session of the agent. Below the current one stand its conversations. */
export function DravSessionPanelRow({
  session,
  isCurrent,
  launcher,
  conversations,
  onOpenCurrent,
  onOpen,
  onNewChat,
}: DravSessionPanelRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A stage puts the spinner where the time would stand, so a row has one or the other.
  const stage = getConnectStage(launcher.connecting, session);
  // The stage's label goes before the phase's in the tooltip. Without lastActivityAt the row ends
  // after the name, unless a stage is set.
  const { name, phase, phaseLabel, stageLabel, lastActivityAt } = useSessionMeta(session, stage);
  return (
    <li className="flex flex-col gap-0.5">
      <div className="hover:bg-interactive-hover-low flex items-center rounded-lg">
        <button
          type="button"
          data-testid={`drav-session-${session.session_id}`}
          aria-current={isCurrent || undefined}
          title={stageLabel ?? phaseLabel}
          disabled={launcher.isBusy || (!isCurrent && !isConnectableSession(session))}
          onClick={isCurrent ? onOpenCurrent : onOpen}
          className={cn(
            "flex min-h-8 min-w-0 flex-1 items-center gap-2 rounded-lg px-2 text-start text-sm focus-visible:-outline-offset-2 enabled:cursor-pointer disabled:cursor-not-allowed pointer-coarse:min-h-11",
            isCurrent ? "text-contrast font-medium" : "text-text-secondary disabled:opacity-60",
          )}
        >
          <SessionStatusDot phase={phase} />
          <span className="min-w-0 flex-1 truncate">{name}</span>
          {stage ? (
            <Spinner className="text-muted size-3.5" />
          ) : (
            !isCurrent &&
            lastActivityAt && (
              <span className="text-muted shrink-0 text-[11px] tabular-nums">
                {formatTimeDelta(lastActivityAt)}
              </span>
            )
          )}
        </button>
        {isCurrent && (
          <IconButton
            icon={Plus}
            label={t(I18nKey.DO_AGENTS$NEW_CHAT_IN_SESSION, { name })}
            onClick={onNewChat}
          />
        )}
      </div>
      {isCurrent && <DravSessionConversationList conversations={conversations} />}
    </li>
  );
}
