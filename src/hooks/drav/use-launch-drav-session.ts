import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import type { DravAgentConfig, DravSession } from "#/api/drav/drav-records.ts";
import { type DravAgentGroup, fetchDravSessions } from "#/api/drav/fetch-drav-agents.ts";
import { requireDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { buildNewSessionName, getSessionPhase, isConnectableSession } from "#/api/drav/sessions.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getSessionDisplayName } from "#/utils/drav/session-labels.ts";
import { DravCreateError, DravLaunchConnectError } from "./describe-drav-error.ts";
import { useConnectDravSession } from "./use-connect-drav-session.ts";
import { useTellAfterClose } from "./use-tell-after-close.ts";

/**
 * What an agent's new session was to be called, until it is known to exist. Asked for again by that
 * name, a session whose answer was lost is found, and no second one has to be paid for.
 */
const unconfirmedNames = new Map<string, string>();

function nameNewSession({ id, name }: DravAgentConfig): string {
  const sessionName = unconfirmedNames.get(id) ?? buildNewSessionName(name);
  unconfirmedNames.set(id, sessionName);
  return sessionName;
}

/** What the screens do with agents and sessions. Whatever fails, `describeError` tells in a sentence. */
export function useLaunchDravSession() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { connect, connecting, describeError } = useConnectDravSession();
  const tellAfterClose = useTellAfterClose(describeError);
  const [launchingConfigId, setLaunchingConfigId] = useState<string | null>(null);
  const [isCreatingAgent, setIsCreatingAgent] = useState(false);

  const refreshAgents = () =>
    queryClient.invalidateQueries({ queryKey: DRAV_QUERY_KEYS.allAgents });

  async function open(session: DravSession, config?: DravAgentConfig): Promise<Backend> {
    const configId = config?.id ?? session.config_id ?? undefined;
    if (configId && unconfirmedNames.get(configId) === session.name) {
      unconfirmedNames.delete(configId);
    }
    try {
      return await connect({ session, name: getSessionDisplayName(session, t), configId });
    } finally {
      // It may have been woken.
      void refreshAgents();
    }
  }

  async function createSession(id: string, sessionName: string): Promise<DravSession> {
    setLaunchingConfigId(id);
    try {
      const session = await requireDravBridge().createSession(id, sessionName);
      unconfirmedNames.delete(id);
      return session;
    } catch (error) {
      throw new DravCreateError(error, I18nKey.BACKEND$DIGITALOCEAN_SESSION_CREATE_FAILED);
    } finally {
      setLaunchingConfigId(null);
    }
  }

  /** Begins a new session of the agent, or waits for the one of that name. */
  async function launch(config: DravAgentConfig, name = nameNewSession(config)): Promise<Backend> {
    const session = await createSession(config.id, name);
    void refreshAgents();
    try {
      return await open(session, config);
    } catch (error) {
      throw new DravLaunchConnectError(error, session.session_id);
    }
  }

  /** Resolves once the agent is listed, so that its first session can be seen beginning there. */
  async function createAgent(agent: { name: string; size?: string }): Promise<DravAgentConfig> {
    setIsCreatingAgent(true);
    try {
      const config = await requireDravBridge().createVelquinAgent(agent);
      await refreshAgents();
      return config;
    } catch (error) {
      throw new DravCreateError(error, I18nKey.DO_AGENTS$AGENT_CREATE_FAILED);
    } finally {
      setIsCreatingAgent(false);
    }
  }

  /** Goes on with the agent's latest session, if one can be worked with. */
  async function openAgent({ config, sessions: listed }: DravAgentGroup): Promise<Backend> {
    // Another tab may have begun one since, or this one before it was loaded anew.
    const isListed = listed.some(isConnectableSession);
    const sessions = isListed ? listed : await fetchDravSessions(config.id);
    const session = sessions.find(isConnectableSession);
    if (session) return open(session, config);
    const starting = sessions.find(({ status }) => getSessionPhase(status) === "starting");
    return launch(config, starting?.name ?? undefined);
  }

  return {
    open: tellAfterClose(open),
    launch: tellAfterClose((config: DravAgentConfig) => launch(config)),
    createAgent: tellAfterClose(createAgent),
    openAgent: tellAfterClose(openAgent),
    connecting,
    /** The agent that is getting a new session. */
    launchingConfigId,
    isCreatingAgent,
    isBusy: connecting !== null || launchingConfigId !== null || isCreatingAgent,
    describeError,
  };
}

export type DravLauncher = ReturnType<typeof useLaunchDravSession>;
