/*
 * Turns a session record into the texts and the phase that screens show for it. A connect in
 * progress takes precedence over the recorded status, so callers first find the stage with
 * getConnectStage and pass it to useSessionMeta. The label for the last activity is a hook of its
 * own, because it can also be needed without the rest.
 */
import { useTranslation } from "react-i18next";
import type { DravSession } from "#/api/drav/drav-records.ts";
import { getSessionPhase, type SessionPhase } from "#/api/drav/sessions.ts";
import type { ConnectProgress, ConnectStage } from "#/hooks/drav/use-connect-drav-session.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatRelativeTime, isInvalidTimestamp } from "#/utils/data/format-relative-time.ts";
import { getSessionDisplayName } from "#/utils/drav/session-labels.ts";

/**
 * Typed as a Record, so a new phase doesn't compile until it has a label here.
 */
const PHASE_LABEL_KEY: Record<SessionPhase, I18nKey> = {
  ready: I18nKey.COMMON$RUNNING,
  paused: I18nKey.DO_AGENTS$STATUS_PAUSED,
  starting: I18nKey.COMMON$STARTING,
  failed: I18nKey.DO_AGENTS$STATUS_FAILED,
  ended: I18nKey.DO_AGENTS$STATUS_ENDED,
};

export const STAGE_LABEL_KEY: Record<ConnectStage, I18nKey> = {
  waking: I18nKey.DO_AGENTS$STAGE_WAKING,
  tunnel: I18nKey.DO_AGENTS$STAGE_TUNNEL,
  agent: I18nKey.DO_AGENTS$STAGE_AGENT,
};

/** How far the connect is that runs for this session; null when there is none. */
export function getConnectStage(
  connecting: ConnectProgress | null,
  { session_id }: DravSession,
): ConnectStage | null {
  // With nothing connecting, the left side is undefined and matches no id. A connect for another
  // session gives null too, so only the row concerned shows a stage.
  return connecting?.sessionId === session_id ? connecting.stage : null;
}

/** Null when there is no time to show. */
function getSessionLastActivity(session: DravSession | undefined): string | null {
  // Falls back to the creation time only when there is no last event at all. A last event whose
  // time is invalid gives null, not the creation time.
  const time = session?.last_event_at ?? session?.created_at ?? null;
  return isInvalidTimestamp(time) ? null : time;
}

/**
 * Accepts undefined, so a caller can run this hook before it has a session.
 */
export function useSessionActivityLabel(session: DravSession | undefined): string | null {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const time = getSessionLastActivity(session);
  return time && formatRelativeTime(time, i18n.language, t);
}

/** What the screens say of a session. One that is being connected wakes, whatever the list still says. */
export function useSessionMeta(session: DravSession, stage: ConnectStage | null = null) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A paused session that is being connected is thus shown as "starting", in its dot and in its
  // label.
  const phase = stage === null ? getSessionPhase(session.status) : "starting";
  const phaseLabel = t(PHASE_LABEL_KEY[phase]);
  // useSessionActivityLabel is a hook called inside this literal, so it must run on every render
  // and never behind a condition. When it gives null, filter drops it and meta is the phase label
  // alone, without a separator.
  return {
    name: getSessionDisplayName(session, t),
    phase,
    phaseLabel,
    stageLabel: stage && t(STAGE_LABEL_KEY[stage]),
    lastActivityAt: getSessionLastActivity(session),
    meta: [phaseLabel, useSessionActivityLabel(session)].filter(Boolean).join(" · "),
  };
}
