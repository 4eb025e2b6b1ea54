/*
 * Maps the state of a session start to translation keys; callers translate them. A step's status
 * picks a pair of labels, one for while it runs and one for the list afterwards, and the sandbox
 * step also depends on where the sandbox came from. When no step label fits, the live label falls
 * back to one chosen from the session's phase and kind.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import type { SessionActivityEntry } from "#/stores/session-activity-store.ts";
import { getOwn } from "#/utils/data/get-own.ts";

/** What a step is called while it runs, and in the list of those that have run. */
type StepLabels = { live: I18nKey; detail: I18nKey };

/**
 * Shared by two statuses and by the connecting phase, so the wording stays the same as a start
 * passes from one to the next.
 */
const CONNECTING: StepLabels = {
  live: I18nKey.EVENT_GROUP$CONNECTING_AGENT,
  detail: I18nKey.EVENT_GROUP$AGENT_CONNECTION,
};
const SANDBOX: StepLabels = {
  live: I18nKey.COMMON$WAITING_FOR_SANDBOX,
  detail: I18nKey.EVENT_GROUP$SANDBOX_CONNECTION,
};
const WARM_SANDBOX: StepLabels = {
  live: I18nKey.EVENT_GROUP$ALLOCATING_WARM_SANDBOX,
  detail: I18nKey.EVENT_GROUP$WARM_SANDBOX_ALLOCATION,
};
const NEW_SANDBOX: StepLabels = {
  live: I18nKey.EVENT_GROUP$STARTING_NEW_SANDBOX,
  detail: I18nKey.EVENT_GROUP$NEW_SANDBOX_STARTUP,
};

const SESSION_STEP_LABELS: Readonly<Record<string, StepLabels>> = {
  WAITING_FOR_SANDBOX: SANDBOX,
  PREPARING_REPOSITORY: {
    live: I18nKey.EVENT_GROUP$PREPARING_WORKSPACE,
    detail: I18nKey.EVENT_GROUP$WORKSPACE_PREPARATION,
  },
  RUNNING_SETUP_SCRIPT: {
    live: I18nKey.EVENT_GROUP$CHECKING_SETUP_SCRIPT,
    detail: I18nKey.EVENT_GROUP$SETUP_SCRIPT_CHECK,
  },
  SETTING_UP_GIT_HOOKS: {
    live: I18nKey.STATUS$SETTING_UP_GIT_HOOKS,
    detail: I18nKey.EVENT_GROUP$GIT_HOOKS,
  },
  SETTING_UP_SKILLS: {
    live: I18nKey.STATUS$SETTING_UP_SKILLS,
    detail: I18nKey.EVENT_GROUP$SKILLS,
  },
  STARTING_CONVERSATION: CONNECTING,
  READY: CONNECTING,
};

type SandboxOrigin = Pick<SessionActivityEntry, "sandboxFromWarmPool">;

export function getSessionStepLabels(
  { sandboxFromWarmPool }: SandboxOrigin,
  status: string | undefined,
): StepLabels | undefined {
  // Null or undefined means that the origin isn't known yet, and the general sandbox labels from
  // the table apply. False is an answer too: it means a new sandbox, so a plain truth test won't
  // do here.
  if (status === "WAITING_FOR_SANDBOX" && sandboxFromWarmPool != null) {
    return sandboxFromWarmPool ? WARM_SANDBOX : NEW_SANDBOX;
  }
  // A status that isn't in the table gives undefined, and both callers have a fallback for it.
  return getOwn(SESSION_STEP_LABELS, status);
}

export function getSessionLabel({ phase, kind }: SessionActivityEntry): I18nKey {
  if (phase === "failed") return I18nKey.COMMON$ERROR;
  const isResume = kind === "resume";
  if (phase === "complete") {
    return isResume ? I18nKey.EVENT_GROUP$SESSION_RESUMED : I18nKey.EVENT_GROUP$SESSION_INITIALIZED;
  }
  // Reached by every phase other than failed and complete, so pending and connecting share these
  // labels.
  return isResume ? I18nKey.EVENT_GROUP$SESSION_RESUMING : I18nKey.EVENT_GROUP$SESSION_INITIALIZING;
}

export function getSessionLiveLabel(session: SessionActivityEntry): I18nKey {
  if (session.phase === "connecting") return CONNECTING.live;
  if (session.phase !== "pending") return getSessionLabel(session);
  // The current status goes first, then the latest step. With no current status, steps that end in
  // WAITING_FOR_SANDBOX and sandboxFromWarmPool true, the label is the one for allocating a warm
  // sandbox. A current status without labels leads to the phase's label, not back to the steps.
  const status = session.currentStatus ?? session.steps.at(-1);
  return getSessionStepLabels(session, status)?.live ?? getSessionLabel(session);
}
