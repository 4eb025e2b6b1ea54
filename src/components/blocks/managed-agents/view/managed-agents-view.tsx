/*
 * Shows one of three bodies under a common header: a spinner while the sign-in state loads, the
 * account with its agents when a connection is usable, or else the sign-in form. Adding a further
 * connection also switches to the form, although one is usable already. One set of agent actions
 * serves both the list and the launch status above the header, so a launch begun in the list can
 * still be followed there when the list is gone.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import { SvgDigitaloceanLogo } from "#/components/shared/digitalocean-logo.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { getUsableConnectionId, useDravAuthState } from "#/hooks/drav/use-drav-auth-state.ts";
import { useDravSignIn } from "#/hooks/drav/use-drav-sign-in.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { LaunchStatus } from "../launch-status.tsx";
import { ManagedAgentsSignIn } from "../sign-in/managed-agents-sign-in.tsx";
import { AccountBar } from "./account-bar.tsx";
import { AgentList } from "./agent-list.tsx";
import { ConnectedBadge } from "./connected-badge.tsx";
import { NO_FILTER } from "./filter-agents.ts";
import { useAgentActions } from "./use-agent-actions.ts";

type ManagedAgentsViewProps = {
  onBack: () => void;
  /** The page is in a session now. */
  onDone: () => void;
};

/** Everything that the signed-in team runs at the provider, and who is signed in. */
export function ManagedAgentsView({ onBack, onDone }: ManagedAgentsViewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: authState, isPending } = useDravAuthState();
  // Here, since the list goes while the user signs in elsewhere.
  const [filter, setFilter] = useState(NO_FILTER);
  // True while a signed-in user adds a further connection; it puts the form in place of the list.
  const [isAddingConnection, setIsAddingConnection] = useState(false);
  // Closes the form when the hook reports a change of sign-in, which leads back to the list if a
  // connection is usable.
  const signIn = useDravSignIn({ onAuthChanged: () => setIsAddingConnection(false) });
  // What has begun goes on meanwhile.
  const actions = useAgentActions(onDone);
  const { backends } = useActiveBackendContext();
  // Backends without a session id add nothing, and two backends of one session count once: the ids
  // a, none and a give a count of 1.
  const connectedIds = new Set(backends.flatMap(({ dravSessionId }) => dravSessionId ?? []));

  const connectionId = getUsableConnectionId(authState);
  const isSignedIn = connectionId !== null && !isAddingConnection;

  function cancelAdding() {
    setIsAddingConnection(false);
    signIn.cancelSignIn();
    // The hook outlives the form, so an error left in it would still be there when the form opens
    // again.
    signIn.clearError();
  }

  // Cancel is handed over only while adding: without a usable connection there is no list to go
  // back to. The count of connected sessions is hidden along with the list.
  return (
    <>
      <LaunchStatus launcher={actions.launcher} />
      <BackNavButton onClick={onBack}>{t(I18nKey.DO_AGENTS$BACK)}</BackNavButton>
      <div className="flex items-center gap-3">
        <SvgDigitaloceanLogo size={28} />
        <div className="min-w-0 flex-1">
          <h2 className={modalTitleClassName}>{t(I18nKey.DO_AGENTS$TITLE)}</h2>
          <p className="text-modal-description text-sm">{t(I18nKey.DO_AGENTS$ENTRY_DESCRIPTION)}</p>
        </div>
        {isSignedIn && connectedIds.size > 0 && (
          <ConnectedBadge>
            {t(I18nKey.DO_AGENTS$CONNECTED_COUNT, { count: connectedIds.size })}
          </ConnectedBadge>
        )}
      </div>
      {isPending && <LoadingSpinner size="large" className="m-auto" />}
      {isSignedIn && authState?.active && (
        <>
          <AccountBar
            authState={authState}
            activeConnection={authState.active}
            onSwitchConnection={signIn.switchConnection}
            onAddConnection={() => setIsAddingConnection(true)}
            onSignOut={signIn.signOut}
          />
          <AgentList
            connectionId={connectionId}
            filter={filter}
            onFilter={setFilter}
            actions={actions}
          />
        </>
      )}
      {!isPending && !isSignedIn && (
        <div className="custom-scrollbar min-h-0 flex-1 overflow-y-auto">
          <ManagedAgentsSignIn
            authState={authState}
            signIn={signIn}
            onCancel={isAddingConnection ? cancelAdding : undefined}
          />
        </div>
      )}
    </>
  );
}
