/*
 * Runs what a user can do with sessions and agents, and keeps the progress or error of each under
 * its id. Two paths do the work: enter opens or launches a session and ends with onDone, while
 * change alters something, refreshes the lists and stays on the page. Both catch failures and turn
 * them into state, so callers read getState instead of handling rejections.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { destroyDravSession } from "#/api/drav/destroy-session.ts";
import { getDravErrorMessage } from "#/api/drav/drav-error-message.ts";
import type { DravAgentConfig, DravSession } from "#/api/drav/drav-records.ts";
import { requireDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { DravLaunchConnectError } from "#/hooks/drav/describe-drav-error.ts";
import { useDravTunnelBackend } from "#/hooks/drav/use-drav-tunnel-backend.ts";
import { useLaunchDravSession } from "#/hooks/drav/use-launch-drav-session.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Of a session or an agent, by its id. */
type ActionState = { isRunning?: boolean; error?: string };

/** What the list of agents can do. Each failure is told at the session or agent that it is about. */
export function useAgentActions(onDone: () => void) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { backends } = useActiveBackendContext();
  const { detach } = useDravTunnelBackend();
  const launcher = useLaunchDravSession();
  const [states, setStates] = useState<Record<string, ActionState>>({});
  // Replaces the whole entry of the id, so an old error or running flag goes; the updater form
  // keeps the entries of other actions that run at the same time.
  const setState = (id: string, state: ActionState) =>
    setStates((current) => ({ ...current, [id]: state }));

  const refresh = () => queryClient.invalidateQueries({ queryKey: DRAV_QUERY_KEYS.allAgents });
  // When several backends belong to the session, the last in the list wins.
  const findBackend = ({ session_id }: DravSession) =>
    backends.findLast(({ dravSessionId }) => dravSessionId === session_id);

  async function enter(id: string, operation: () => Promise<unknown>) {
    setState(id, {});
    try {
      await operation();
    } catch (error) {
      // Such an error carries the id of a session, so a launch that began under the agent's id
      // reports its failure at that session.
      const failedId = error instanceof DravLaunchConnectError ? error.sessionId : id;
      return setState(failedId, { error: launcher.describeError(error) });
    }
    // Reached on success only, since the catch block returns.
    onDone();
  }

  async function change(id: string, action: () => unknown) {
    setState(id, { isRunning: true });
    try {
      await action();
      // The promise settles once the lists in use have been fetched again, so the running flag
      // stays until then.
      await refresh();
      setState(id, {});
    } catch (error) {
      setState(id, {
        error: getDravErrorMessage(error) ?? t(I18nKey.DO_AGENTS$SESSION_ACTION_FAILED),
      });
    }
  }

  return {
    launcher,
    getState: (id: string): ActionState => states[id] ?? {},
    findBackend,

    open: (session: DravSession, config?: DravAgentConfig) =>
      enter(session.session_id, () => launcher.open(session, config)),
    launch: (config: DravAgentConfig) => enter(config.id, () => launcher.launch(config)),

    disconnect: (session: DravSession) =>
      change(session.session_id, () => {
        const backend = findBackend(session);
        if (backend) detach(backend);
      }),
    pause: (session: DravSession) =>
      change(session.session_id, () => requireDravBridge().pauseSession(session.session_id)),
    /** A session that the provider keeps stays connected. */
    stop: (session: DravSession) =>
      change(session.session_id, async () => {
        const backend = findBackend(session);
        // A rejection here goes to the catch in change, so the detach below is skipped.
        await destroyDravSession(session.session_id);
        if (backend) detach(backend);
      }),
    deleteAgent: (config: DravAgentConfig) =>
      change(config.id, () => requireDravBridge().deleteAgentConfig(config.id)),
  };
}

export type AgentActions = ReturnType<typeof useAgentActions>;
