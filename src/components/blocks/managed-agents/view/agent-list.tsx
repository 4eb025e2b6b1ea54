/*
 * Loads the agents of one connection, narrows them by search text and status, and lists them with
 * their sessions. The filter belongs to the parent, and running actions with their errors belong
 * to the actions object, so the list itself remembers only which action awaits confirmation.
 * Opening, launching, pausing and disconnecting start at once, while stopping a session or
 * deleting an agent goes through a dialog first. Rows are drawn the same way for sessions under an
 * agent and for those that belong to none of the listed groups.
 */
import { RefreshCw } from "lucide-react";
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import type { DravAgentConfig, DravSession } from "#/api/drav/drav-records.ts";
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { useDravAgents } from "#/hooks/drav/use-drav-agents.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { agentLabel, getSessionDisplayName } from "#/utils/drav/session-labels.ts";
import { AgentsLoadState } from "../agents-load-state.tsx";
import { IconButton } from "../icon-button.tsx";
import { getConnectStage } from "../use-session-meta.ts";
import { AgentGroupSection } from "./agent-group-section.tsx";
import { type AgentFilter, filterAgents } from "./filter-agents.ts";
import { ManagedAgentsSessionRow } from "./session-row.tsx";
import type { AgentActions } from "./use-agent-actions.ts";

/**
 * Holds keys and not texts, because t exists only inside the component. Running and paused use the
 * same keys as the phase labels on the rows, so filter and rows read alike. Other phases, such as
 * failed, have no choice of their own.
 */
const STATUS_FILTERS: { value: AgentFilter["status"]; labelKey: I18nKey }[] = [
  { value: "all", labelKey: I18nKey.DO_AGENTS$FILTER_ALL },
  { value: "ready", labelKey: I18nKey.COMMON$RUNNING },
  { value: "paused", labelKey: I18nKey.DO_AGENTS$STATUS_PAUSED },
];

/** What can't be undone, and so is asked for first. */
type PendingAction =
  { kind: "stop"; session: DravSession } | { kind: "delete-agent"; config: DravAgentConfig };

/** Everything that the team runs, with what can be done about it. */
export function AgentList({
  connectionId,
  filter,
  onFilter,
  actions,
}: {
  connectionId: string;
  /**
   * Controlled by the parent. The search field and the status toggle each copy it and replace
   * their own part, so changing one keeps the other.
   */
  filter: AgentFilter;
  onFilter: (filter: AgentFilter) => void;
  /**
   * Keeps its state by id: a session's under session_id, an agent's under config.id. Rows and
   * groups look up their errors there.
   */
  actions: AgentActions;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const agents = useDravAgents(connectionId);
  // Holds the session or agent itself rather than its id, so the dialog can still name it if a
  // refresh changes the list meanwhile.
  const [pendingAction, setPendingAction] = useState<PendingAction | null>(null);
  const { launcher } = actions;
  const { data } = agents;
  // Undefined until there is data, and then nothing of the list is drawn. The memo compares filter
  // by identity, so a parent that passes a new object on each render makes it filter each time.
  const found = useMemo(() => data && filterAgents(data, filter), [data, filter]);

  // config is left out for sessions outside the groups, and actions.open then gets undefined in
  // its place.
  const renderSession = (session: DravSession, config?: DravAgentConfig) => {
    // isRunning concerns this session alone, while launcher.isBusy makes each row busy. During a
    // launch all rows are therefore busy, but while one session is being paused, launcher
    // permitting, only its own row is.
    const { isRunning = false, error } = actions.getState(session.session_id);
    return (
      <ManagedAgentsSessionRow
        key={session.session_id}
        session={session}
        isConnected={actions.findBackend(session) !== undefined}
        connectStage={getConnectStage(launcher.connecting, session)}
        isBusy={launcher.isBusy || isRunning}
        error={error}
        onOpen={() => void actions.open(session, config)}
        onDisconnect={() => void actions.disconnect(session)}
        onPause={() => void actions.pause(session)}
        onStop={() => setPendingAction({ kind: "stop", session })}
      />
    );
  };

  // An empty result has two texts, told apart by the unfiltered data. If data has 3 groups and the
  // filter leaves none, the user reads that nothing matches; if data has no groups or other
  // sessions either, that there are no agents yet. AgentsLoadState is rendered in any case, so it
  // can show beside a list that is already there.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <SearchInput
          testId="managed-agents-search"
          className="min-w-48"
          value={filter.query}
          onChange={(query) => onFilter({ ...filter, query })}
          placeholderKey={I18nKey.DO_AGENTS$SEARCH_PLACEHOLDER}
        />
        <SegmentedToggle
          ariaLabel={t(I18nKey.COMMON$STATUS)}
          value={filter.status}
          onChange={(status) => onFilter({ ...filter, status })}
          options={STATUS_FILTERS.map(({ value, labelKey }) => ({ value, label: t(labelKey) }))}
        />
        <IconButton
          icon={RefreshCw}
          label={t(I18nKey.BACKEND$DIGITALOCEAN_AGENTS_REFRESH)}
          isSpinning={agents.isFetching}
          onClick={() => void agents.refetch()}
        />
      </div>
      <AgentsLoadState agents={agents} />
      {data && found && (
        <div className="custom-scrollbar flex flex-col gap-6 sm:min-h-0 sm:flex-1 sm:overflow-y-auto">
          {found.groups.length + found.otherSessions.length === 0 && (
            <p role="status" className="text-muted text-sm">
              {t(
                data.groups.length + data.otherSessions.length === 0
                  ? I18nKey.BACKEND$DIGITALOCEAN_AGENTS_EMPTY
                  : I18nKey.DO_AGENTS$NO_MATCHES,
              )}
            </p>
          )}
          {found.groups.map((group) => {
            // launchingConfigId singles out the one group that shows progress, while
            // launcher.isBusy disables the buttons of them all. The config is passed on to each
            // row, so that opening a session knows its agent.
            const { config, sessions } = group;
            return (
              <AgentGroupSection
                key={config.id}
                group={group}
                isCreating={launcher.launchingConfigId === config.id}
                isLaunching={launcher.isBusy}
                error={actions.getState(config.id).error}
                onNewSession={() => void actions.launch(config)}
                onDeleteAgent={() => setPendingAction({ kind: "delete-agent", config })}
              >
                {sessions.map((session) => renderSession(session, config))}
              </AgentGroupSection>
            );
          })}
          {found.otherSessions.length > 0 && (
            <section className="flex flex-col gap-2">
              <h3 className="text-contrast text-sm font-medium">
                {t(I18nKey.DO_AGENTS$OTHER_SESSIONS)}
              </h3>
              <ul className="flex flex-col gap-1">
                {found.otherSessions.map((session) => renderSession(session))}
              </ul>
            </section>
          )}
        </div>
      )}
      {pendingAction && (
        <Confirmation
          action={pendingAction}
          actions={actions}
          onClose={() => setPendingAction(null)}
        />
      )}
    </>
  );
}

/**
 * Asks before a stop or a deletion, and then carries it out. It is mounted only while an action is
 * pending, so isConfirming starts out false each time.
 */
function Confirmation({
  action,
  actions,
  onClose,
}: {
  /**
   * The kind decides the question, the text of the button and the call that is made, and tells
   * TypeScript whether there is a session or a config to work with.
   */
  action: PendingAction;
  actions: AgentActions;
  /**
   * Called both on cancelling and after the action is done; the parent then clears its pending
   * action, which unmounts this dialog.
   */
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isConfirming, setIsConfirming] = useState(false);

  async function confirm() {
    // Set before the first await, so the dialog shows that it is at work for as long as the call
    // takes.
    setIsConfirming(true);
    if (action.kind === "stop") await actions.stop(action.session);
    else await actions.deleteAgent(action.config);
    // Waits for the action to finish first, so the dialog doesn't vanish while the session or
    // agent is still being removed.
    onClose();
  }

  // The question names what is affected: a session by its display name, an agent by its label, the
  // same one that heads its group.
  return (
    <ConfirmationModal
      text={
        action.kind === "stop"
          ? t(I18nKey.DO_AGENTS$STOP_CONFIRM, { name: getSessionDisplayName(action.session, t) })
          : t(I18nKey.DO_AGENTS$DELETE_AGENT_CONFIRM, { name: agentLabel(action.config) })
      }
      confirmText={t(
        action.kind === "stop" ? I18nKey.DO_AGENTS$STOP : I18nKey.DO_AGENTS$DELETE_AGENT,
      )}
      isConfirming={isConfirming}
      onConfirm={() => void confirm()}
      onCancel={onClose}
    />
  );
}
