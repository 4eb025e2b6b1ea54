/*
 * Switches between three views by the state of the sign-in: a spinner while it is being read, the
 * sign-in while no connection is usable, and then the team's agents with the account below them.
 * One sign-in hook serves both the sign-in view and the sign-out button. The agents list gets
 * onConnected passed through and calls it once a session is open.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { getUsableConnectionId, useDravAuthState } from "#/hooks/drav/use-drav-auth-state.ts";
import { useDravSignIn } from "#/hooks/drav/use-drav-sign-in.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AccountLine } from "../account-line.tsx";
import { ManagedAgentsSignIn } from "../sign-in/managed-agents-sign-in.tsx";
import { SignInStorageNote } from "../sign-in/sign-in-storage-note.tsx";
import { TeamAgents } from "./team-agents.tsx";

type DigitalOceanConnectPanelProps = {
  /** The page is in a session now, which has become one of its backends. */
  onConnected: () => void;
};

/** Leads from signing in to a session of one of the team's agents. */
export function DigitalOceanConnectPanel({ onConnected }: DigitalOceanConnectPanelProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: authState, isPending } = useDravAuthState();
  const signIn = useDravSignIn();
  // Null sends the user to the sign-in, even if there is an active record. The id is also the key
  // of TeamAgents, so another connection mounts it afresh, without the errors or the open form of
  // the one before.
  const connectionId = getUsableConnectionId(authState);

  // Until the first read is done authState is undefined, which the condition below would take for
  // signed out and show the sign-in for a moment.
  if (isPending) return <LoadingSpinner size="large" className="mx-auto" />;
  // The test of authState.active beside the id also narrows its type for AccountLine, which needs
  // a connection.
  return (
    <div data-testid="digitalocean-connect-panel" className="flex min-w-0 flex-col gap-4">
      {!authState?.active || connectionId === null ? (
        <ManagedAgentsSignIn authState={authState} signIn={signIn} showBranding={false} />
      ) : (
        <>
          <TeamAgents key={connectionId} connectionId={connectionId} onConnected={onConnected} />
          <div className="border-border flex flex-wrap items-center gap-2 border-t pt-4">
            <AccountLine connection={authState.active} />
            <BrandButton
              testId="digitalocean-sign-out"
              type="button"
              variant="secondary"
              isDisabled={signIn.isSigningOut}
              onClick={signIn.signOut}
            >
              {t(I18nKey.BACKEND$DIGITALOCEAN_SIGN_OUT)}
            </BrandButton>
            <SignInStorageNote authState={authState} className="w-full" />
          </div>
        </>
      )}
    </div>
  );
}
