/*
 * Renders one agent as a list item, with a toggle that unfolds its sessions, a wide button that
 * opens it, a button for a new session and, if there is one, an error below. Just the unfolding is
 * kept here. What is being launched or connected is read from the launcher, which the caller
 * shares among its rows, and clicks go back to the caller through the callbacks. A busy launcher
 * disables opening and launching, while the toggle stays usable.
 */
import { ChevronRight, Plus } from "lucide-react";
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import type { DravSession } from "#/api/drav/drav-records.ts";
import type { DravAgentGroup } from "#/api/drav/fetch-drav-agents.ts";
import { getSessionPhase } from "#/api/drav/sessions.ts";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import type { DravLauncher } from "#/hooks/drav/use-launch-drav-session.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { agentLabel, SESSION_COUNT_I18N_KEY } from "#/utils/drav/session-labels.ts";
import { IconButton } from "../icon-button.tsx";
import { useLaunchProgress } from "../launch-status.tsx";
import { SessionStatusDot } from "../session-status-dot.tsx";
import { Spinner } from "../spinner.tsx";
import { getConnectStage, useSessionActivityLabel } from "../use-session-meta.ts";
import { SessionChildRow } from "./session-child-row.tsx";

type AgentRowProps = {
  group: DravAgentGroup;
  launcher: DravLauncher;
  /** Why the agent, or one of its sessions, could not be opened. */
  error: string | null;
  /**
   * Opens the agent as a whole; the row doesn't decide which session that leads to.
   */
  onOpen: () => void;
  onOpenSession: (session: DravSession) => void;
  /**
   * Asks for a further session, regardless of those that the agent already has.
   */
  onNewSession: () => void;
};

/** An agent, to be opened where the user left off, with its sessions below it. */
export function AgentRow({
  group: { config, sessions },
  launcher,
  error,
  onOpen,
  onOpenSession,
  onNewSession,
}: AgentRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Each row unfolds on its own and starts folded; the child rows are mounted just while it is
  // open.
  const [isExpanded, setIsExpanded] = useState(false);
  const name = agentLabel(config);
  // The first session stands for the agent in the dot and in the activity text, so the group has
  // to bring its sessions with the latest first. Without sessions this is undefined, and the dot
  // is left out.
  const [latest] = sessions;
  // Called without a latest session too, since a hook can't be put behind the condition below.
  const activity = useSessionActivityLabel(latest);
  // Empty parts are dropped before joining, so no separator is left hanging: a count of "3
  // sessions" with an activity of "idle" gives "3 sessions · idle", and without an activity just
  // "3 sessions".
  const facts = latest
    ? [t(SESSION_COUNT_I18N_KEY, { count: sessions.length }), activity].filter(Boolean).join(" · ")
    : t(I18nKey.DO_AGENTS$NO_SESSIONS_SHORT);
  // Tells whether the launcher's work concerns this agent, either as a new launch or as a
  // connection to one of its sessions. The launcher is shared, so its state alone isn't enough:
  // while it launches agent "a", the row of agent "b" has to keep its facts and show no spinner.
  const isWorking =
    launcher.launchingConfigId === config.id ||
    sessions.some((session) => getConnectStage(launcher.connecting, session) !== null);
  // Describes whatever the launcher is doing, for any agent, and may therefore be shown only where
  // isWorking holds.
  const progress = useLaunchProgress(launcher);
  // The open button's aria-label takes the place of its content for screen readers, so the line
  // below the name has to be tied to it as a description to be read at all.
  const metaId = useId();
  // Shared by the toggle's aria-controls and the unfolded block. The config id keeps it distinct
  // from that of other rows.
  const sessionsId = `digitalocean-agent-sessions-${config.id}`;
  return (
    <li data-testid={`digitalocean-agent-${config.id}`} className="flex flex-col gap-1">
      <div className="hover:bg-interactive-hover-low flex items-center gap-1 rounded-lg px-1">
        <button
          type="button"
          data-testid={`digitalocean-agent-toggle-${config.id}`}
          aria-label={t(
            isExpanded ? I18nKey.DO_AGENTS$HIDE_SESSIONS : I18nKey.DO_AGENTS$SHOW_SESSIONS,
            { name },
          )}
          aria-expanded={isExpanded}
          aria-controls={sessionsId}
          onClick={() => setIsExpanded(!isExpanded)}
          className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
        >
          <ChevronRight
            aria-hidden
            className={cn("size-4", isExpanded ? "rotate-90" : "rtl:-scale-x-100")}
          />
        </button>
        <button
          type="button"
          data-testid={`digitalocean-agent-open-${config.id}`}
          aria-label={t(I18nKey.DO_AGENTS$OPEN_AGENT, { name })}
          aria-describedby={metaId}
          disabled={launcher.isBusy}
          onClick={onOpen}
          className="flex min-w-0 flex-1 items-center gap-3 rounded-md py-2 text-start text-sm enabled:cursor-pointer disabled:cursor-not-allowed"
        >
          <span
            aria-hidden
            className="bg-surface-raised text-contrast relative flex size-8 shrink-0 items-center justify-center rounded-md font-medium"
          >
            {name.charAt(0).toUpperCase()}
            {latest && (
              <SessionStatusDot
                phase={getSessionPhase(latest.status)}
                className="absolute -end-0.5 -bottom-0.5"
              />
            )}
          </span>
          <span className="flex min-w-0 flex-1 flex-col">
            <TruncatedText className="text-contrast">{name}</TruncatedText>
            <span id={metaId} className="text-muted truncate text-xs">
              {isWorking ? progress : facts}
            </span>
          </span>
          {isWorking && <Spinner className="text-muted" />}
        </button>
        <IconButton
          testId={`digitalocean-agent-new-${config.id}`}
          icon={Plus}
          label={t(I18nKey.DO_AGENTS$NEW_SESSION_FOR, { name })}
          title={t(I18nKey.DO_AGENTS$NEW_SESSION)}
          isDisabled={launcher.isBusy}
          onClick={onNewSession}
        />
      </div>
      {error && <ErrorAlert testId={`digitalocean-agent-error-${config.id}`}>{error}</ErrorAlert>}
      {isExpanded && (
        <div id={sessionsId} className="ps-9">
          {sessions.length === 0 ? (
            <p className="text-muted px-2 py-1.5 text-sm">
              {t(I18nKey.DO_AGENTS$NO_SESSIONS_SHORT)}
            </p>
          ) : (
            <ul>
              {sessions.map((session) => (
                <li key={session.session_id}>
                  <SessionChildRow
                    session={session}
                    launcher={launcher}
                    onOpen={() => onOpenSession(session)}
                  />
                </li>
              ))}
            </ul>
          )}
        </div>
      )}
    </li>
  );
}
