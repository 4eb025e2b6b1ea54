/*
 * Shows the sessions that go with the active backend's hosted agent, under a header for switching
 * agents and starting a session. The agents query supplies the groups; the matching one sets the
 * title and the rows, and a current session that isn't among them is fetched separately.
 * Launching, opening and switching share one launcher: while it is busy, the agent choices and the
 * new-session button are disabled, and a failure appears in one alert above the rows. The current
 * row leads to the latest conversation or to a new chat.
 */
import { ChevronDown, LoaderCircle, Plus } from "lucide-react";
import { useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { IconButton } from "#/components/blocks/managed-agents/icon-button.tsx";
import { LaunchStatus } from "#/components/blocks/managed-agents/launch-status.tsx";
import { Spinner } from "#/components/blocks/managed-agents/spinner.tsx";
import { SvgDigitaloceanLogo } from "#/components/shared/digitalocean-logo.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useWithBackendSelectionParams } from "#/hooks/backends/use-with-backend-selection-params.ts";
import { usePaginatedConversations } from "#/hooks/conversations/use-paginated-conversations.ts";
import { useDravAgents } from "#/hooks/drav/use-drav-agents.ts";
import { getUsableConnectionId, useDravAuthState } from "#/hooks/drav/use-drav-auth-state.ts";
import { useDravSession } from "#/hooks/drav/use-drav-session.ts";
import { useLaunchDravSession } from "#/hooks/drav/use-launch-drav-session.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { openBackendDialog } from "#/stores/backend-dialog-store.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { agentLabel } from "#/utils/drav/session-labels.ts";
import { AgentMenu } from "./agent-menu.tsx";
import { findSessionGroup, withCurrentSession } from "./find-session-group.ts";
import { DravSessionPanelRow } from "./session-panel-row.tsx";

/**
 * The agents are asked for again every 30 seconds, so sessions that start or end elsewhere show up
 * without a reload.
 */
const PANEL_AGENTS_REFETCH_MS = 30_000;
const NEW_CHAT_PATH = "/conversations";

/** Takes the place of the conversation list while the user works with a session of a hosted agent. */
export function DravSessionPanel({ backend }: { backend: Backend }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const withBackendSelectionParams = useWithBackendSelectionParams();
  const { data: authState } = useDravAuthState();
  const { data: agents } = useDravAgents(getUsableConnectionId(authState), {
    refetchIntervalMs: PANEL_AGENTS_REFETCH_MS,
  });
  const { data: list } = usePaginatedConversations();
  // Holds the pages loaded so far as one array, and is empty until the first one arrives.
  const conversations = list?.pages.flatMap(({ items }) => items) ?? [];
  const launcher = useLaunchDravSession();
  const [error, setError] = useState<string | null>(null);
  // Null means closed. A click's detail is 0 when the keyboard pressed the button and at least 1
  // for a pointer, which is how the switcher fills isOpenedByKey.
  const [menu, setMenu] = useState<{ isOpenedByKey: boolean } | null>(null);
  const switcherRef = useRef<HTMLButtonElement>(null);
  const switcherId = useId();

  // Undefined while the agents load and when no group matches. The title then falls back to the
  // backend's name, and the button for a new session is left out, as there is no config to launch.
  const group = findSessionGroup(agents, backend);
  const config = group?.config;
  // Takes the group's sessions if there is a group, otherwise the other sessions, and an empty
  // list until the agents have arrived.
  const listed = group?.sessions ?? agents?.otherSessions ?? [];
  const isListed = listed.some(({ session_id }) => session_id === backend.dravSessionId);
  // Asks for the single session only while the list lacks it. That includes the time before the
  // agents arrive, when listed is empty, so the current session needn't wait for them.
  const { session } = useDravSession(backend.dravSessionId, { enabled: !isListed });
  const sessions = withCurrentSession(listed, backend.dravSessionId ?? "", session);
  const title = config ? agentLabel(config) : backend.name;
  // Narrower than launcher.isBusy: a launch for another agent disables the button here too, but
  // shows no spinner in this panel.
  const isLaunchingHere = config !== undefined && launcher.launchingConfigId === config.id;

  // Wraps the launcher's calls so that they share one error: the old message goes away at the
  // start, and a rejection becomes the new text. As the rejection is caught here, the callers can
  // drop the promise with void.
  async function run(operation: () => Promise<unknown>) {
    setError(null);
    try {
      // The await is needed, since a promise that is merely started would reject outside this try
      // block and no message would appear.
      await operation();
    } catch (failure) {
      setError(launcher.describeError(failure));
    }
  }

  const startChat = () => void navigate(withBackendSelectionParams(NEW_CHAT_PATH));
  function openLatestConversation() {
    // Takes the first conversation as the latest, which relies on the list coming newest first.
    const [latest] = conversations;
    // Also covers a list that hasn't loaded yet, so a very early click opens a new chat.
    if (!latest) return startChat();
    // The id is encoded as one path segment, so a slash in it can't change the route.
    void navigate(withBackendSelectionParams(`${NEW_CHAT_PATH}/${encodePathSegment(latest.id)}`));
  }

  return (
    <section
      aria-label={title}
      data-testid="drav-session-panel"
      className="flex h-full flex-col px-2.25"
    >
      <LaunchStatus launcher={launcher} />
      <header className="flex h-9 shrink-0 items-center gap-1">
        <button
          ref={switcherRef}
          id={switcherId}
          type="button"
          aria-label={`${t(I18nKey.DO_AGENTS$SWITCH_AGENT)}: ${title}`}
          aria-haspopup="menu"
          aria-expanded={menu !== null}
          onClick={({ detail }) => setMenu(menu ? null : { isOpenedByKey: detail === 0 })}
          className="text-contrast hover:bg-interactive-hover-low flex min-h-8 min-w-0 flex-1 cursor-pointer items-center gap-2 rounded-lg px-2 text-sm font-medium focus-visible:-outline-offset-2 pointer-coarse:min-h-11"
        >
          <SvgDigitaloceanLogo size={14} />
          <TruncatedText>{title}</TruncatedText>
          <ChevronDown aria-hidden className="text-muted size-3.5 shrink-0" />
        </button>
        {config && (
          <IconButton
            icon={isLaunchingHere ? LoaderCircle : Plus}
            isSpinning={isLaunchingHere}
            label={t(I18nKey.DO_AGENTS$NEW_SESSION)}
            isDisabled={launcher.isBusy}
            onClick={() => void run(() => launcher.launch(config))}
          />
        )}
      </header>
      {menu && (
        <AgentMenu
          buttonRef={switcherRef}
          buttonId={switcherId}
          isOpenedByKey={menu.isOpenedByKey}
          groups={agents?.groups ?? []}
          currentConfigId={config?.id}
          canSwitch={!launcher.isBusy}
          onSwitch={(chosen) => void run(() => launcher.openAgent(chosen))}
          onManage={() => openBackendDialog("managed-agents")}
          onClose={() => setMenu(null)}
        />
      )}
      <div className="custom-scrollbar flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto pb-2">
        {isLaunchingHere && (
          <p className="text-muted flex items-center gap-2 px-2 text-sm">
            <Spinner />
            {t(I18nKey.BACKEND$DIGITALOCEAN_CREATING_SESSION)}
          </p>
        )}
        {error && <ErrorAlert>{error}</ErrorAlert>}
        <ul className="flex flex-col gap-0.5">
          {sessions.map((session) => (
            <DravSessionPanelRow
              key={session.session_id}
              session={session}
              isCurrent={session.session_id === backend.dravSessionId}
              launcher={launcher}
              conversations={conversations}
              onOpenCurrent={openLatestConversation}
              onOpen={() => void run(() => launcher.open(session, config))}
              onNewChat={startChat}
            />
          ))}
        </ul>
      </div>
    </section>
  );
}
