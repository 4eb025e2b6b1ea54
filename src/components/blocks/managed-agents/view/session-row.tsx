/*
 * Renders one session as a list item: its name, state and id on one side, what can be done on the
 * other, and an error below. The row starts no action itself; the flags decide which buttons there
 * are, and a click goes to a callback of the parent. While a connection is being made, a spinner
 * with the stage replaces the buttons altogether.
 */
import { CircleStop, Pause, Unplug } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import type { DravSession } from "#/api/drav/drav-records.ts";
import { isConnectableSession, type SessionPhase } from "#/api/drav/sessions.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import type { ConnectStage } from "#/hooks/drav/use-connect-drav-session.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { shortSessionId } from "#/utils/drav/session-labels.ts";
import { IconButton } from "../icon-button.tsx";
import { SessionStatusDot } from "../session-status-dot.tsx";
import { Spinner } from "../spinner.tsx";
import { useSessionMeta } from "../use-session-meta.ts";
import { ConnectedBadge } from "./connected-badge.tsx";

type ManagedAgentsSessionRowProps = {
  session: DravSession;
  /** It is one of the page's backends. */
  isConnected: boolean;
  /** Null unless it is being connected. */
  connectStage: ConnectStage | null;
  /**
   * Disables the buttons, except the one that opens a connected session.
   */
  isBusy: boolean;
  error: string | undefined;
  /** Brings the user into the session, wherever it stands. */
  onOpen: () => void;
  onDisconnect: () => void;
  /**
   * Offered only for a ready session that isn't connected, so a connected one has to be
   * disconnected first.
   */
  onPause: () => void;
  /**
   * Offered in each phase but ended, connected or not.
   */
  onStop: () => void;
};

/**
 * Picks the text of the main button. Being connected wins over the phase, so a connected session
 * gets the open label even when it is paused; otherwise paused gives the resume label, and any
 * other phase the plain connect label.
 */
function getOpenLabelKey(isConnected: boolean, phase: SessionPhase): I18nKey {
  if (isConnected) return I18nKey.DO_AGENTS$OPEN;
  return phase === "paused" ? I18nKey.DO_AGENTS$RESUME_AND_CONNECT : I18nKey.BACKEND$CONNECT;
}

/** A session, with what can be done about it in its state. */
export function ManagedAgentsSessionRow({
  session,
  isConnected,
  connectStage,
  isBusy,
  error,
  onOpen,
  onDisconnect,
  onPause,
  onStop,
}: ManagedAgentsSessionRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the buttons to the name, so that a screen reader can tell Pause in one row from Pause in
  // the next. useId keeps the ids of the rows apart.
  const nameId = useId();
  const { name, phase, stageLabel, meta } = useSessionMeta(session, connectStage);
  // Spread into the three icon buttons; the open button sets its own, since its rule for being
  // disabled differs.
  const shared = { describedBy: nameId, isDisabled: isBusy };

  // A connected session keeps Disconnect and the open button even after it has ended, when Stop is
  // gone. An unconnected one gets the open button only if isConnectableSession allows it, so an
  // ended session may be left with no button at all.
  return (
    <li
      data-testid={`managed-agents-session-${session.session_id}`}
      className={cn(
        "border-border flex flex-col gap-2 border-s-2 px-3 py-2",
        isConnected && "border-s-status-success",
      )}
    >
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <SessionStatusDot phase={phase} />
        <div className="flex min-w-32 flex-1 flex-col">
          <span id={nameId} title={name} className="text-contrast truncate text-sm">
            {name}
          </span>
          <span className="text-muted truncate text-xs">
            {meta} <code>{shortSessionId(session)}</code>
          </span>
        </div>
        <div className="ms-auto flex min-h-9 items-center gap-1">
          {connectStage ? (
            <span className="text-muted flex items-center gap-2 text-sm">
              <Spinner />
              {stageLabel}
            </span>
          ) : (
            <>
              {isConnected && (
                <>
                  <ConnectedBadge>{t(I18nKey.DO_AGENTS$CONNECTED)}</ConnectedBadge>
                  <IconButton
                    {...shared}
                    icon={Unplug}
                    label={t(I18nKey.BUTTON$DISCONNECT)}
                    onClick={onDisconnect}
                  />
                </>
              )}
              {!isConnected && phase === "ready" && (
                <IconButton
                  {...shared}
                  icon={Pause}
                  label={t(I18nKey.DO_AGENTS$PAUSE)}
                  onClick={onPause}
                />
              )}
              {phase !== "ended" && (
                <IconButton
                  {...shared}
                  icon={CircleStop}
                  label={t(I18nKey.DO_AGENTS$STOP)}
                  onClick={onStop}
                />
              )}
              {(isConnected || isConnectableSession(session)) && (
                <BrandButton
                  type="button"
                  variant="secondary"
                  aria-describedby={nameId}
                  isDisabled={isBusy && !isConnected}
                  onClick={onOpen}
                >
                  {t(getOpenLabelKey(isConnected, phase))}
                </BrandButton>
              )}
            </>
          )}
        </div>
      </div>
      {error && <ErrorAlert>{error}</ErrorAlert>}
    </li>
  );
}
