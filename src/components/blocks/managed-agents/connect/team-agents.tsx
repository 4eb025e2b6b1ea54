/*
 * Lists the agents of one connection and carries out what the user starts from the list. A single
 * launcher is shared by the status line, the form and the rows, so they all see the same operation
 * in progress. Opening an agent, opening a session and launching a new one go through run, which
 * files a failure under the agent's id. Creating an agent keeps its error apart, for the form, and
 * then goes through run for the first session.
 */
import { Plus, RefreshCw } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useDravAgents } from "#/hooks/drav/use-drav-agents.ts";
import { useLaunchDravSession } from "#/hooks/drav/use-launch-drav-session.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AgentsLoadState } from "../agents-load-state.tsx";
import { IconButton } from "../icon-button.tsx";
import { LaunchStatus } from "../launch-status.tsx";
import { DigitalOceanNewAgentForm } from "../new-agent-form.tsx";
import { AgentRow } from "./agent-row.tsx";

type TeamAgentsProps = {
  connectionId: string;
  /** The page is in a session now. */
  onConnected: () => void;
};

/** The agents of the signed-in team, to open one of them or to make another. */
export function TeamAgents({ connectionId, onConnected }: TeamAgentsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const agents = useDravAgents(connectionId);
  const launcher = useLaunchDravSession();
  // One failure for the whole list. A row shows it only if the id is its own: with a failure of
  // agent "b", the row of "a" gets null. The next operation clears it, whichever agent that is
  // for.
  const [failure, setFailure] = useState<{ configId: string; message: string } | null>(null);
  const [isFormOpen, setIsFormOpen] = useState(false);
  const [newAgentError, setNewAgentError] = useState<string | null>(null);

  /** Whatever fails is told at the agent, also when it was one of its sessions. */
  async function run(configId: string, operation: () => Promise<unknown>) {
    setFailure(null);
    try {
      await operation();
      // Has to wait for the operation, because the caller takes this call to mean that the page is
      // in a session.
      onConnected();
    } catch (error) {
      setFailure({ configId, message: launcher.describeError(error) });
    }
  }

  // Creates an agent and launches a session of it. The steps fail in different places: a failed
  // creation leaves the form open with the error in it, while a failed launch is caught within run
  // and filed under the new agent's id, so it doesn't reach the catch below.
  async function createAndLaunch(agent: { name: string; size?: string }) {
    setNewAgentError(null);
    try {
      const config = await launcher.createAgent(agent);
      // From here on the agent exists, so the form closes before the launch; if it stayed open,
      // submitting it again would create another agent.
      setIsFormOpen(false);
      await run(config.id, () => launcher.launch(config));
    } catch (error) {
      setNewAgentError(launcher.describeError(error));
    }
  }

  // Serves the new-agent button as well as the form's cancel. The error is cleared in both
  // directions, so a reopened form starts without the old one.
  function toggleForm() {
    setIsFormOpen(!isFormOpen);
    setNewAgentError(null);
  }

  // The text for an empty list needs data with no groups in it, so it appears neither during the
  // first load nor after that load has failed, and it gives way to the open form.
  return (
    <>
      <LaunchStatus launcher={launcher} />
      <div className="flex flex-wrap items-center gap-2">
        <h3 className="text-contrast me-auto text-sm font-medium">
          {t(I18nKey.DO_AGENTS$AGENTS_HEADING)}
        </h3>
        <BrandButton
          testId="digitalocean-new-agent"
          type="button"
          variant="secondary"
          aria-expanded={isFormOpen}
          className="aria-expanded:bg-interactive-hover"
          isDisabled={launcher.isBusy}
          startContent={<Plus aria-hidden className="size-4" />}
          onClick={toggleForm}
        >
          {t(I18nKey.DO_AGENTS$NEW_AGENT)}
        </BrandButton>
        <IconButton
          testId="digitalocean-agents-refresh"
          icon={RefreshCw}
          label={t(I18nKey.BACKEND$DIGITALOCEAN_AGENTS_REFRESH)}
          isSpinning={agents.isFetching}
          onClick={() => void agents.refetch()}
        />
      </div>
      {isFormOpen && (
        <DigitalOceanNewAgentForm
          isCreating={launcher.isCreatingAgent}
          error={newAgentError}
          onSubmit={(agent) => void createAndLaunch(agent)}
          onCancel={toggleForm}
        />
      )}
      <AgentsLoadState agents={agents} />
      {agents.data?.groups.length === 0 && !isFormOpen && (
        <p data-testid="digitalocean-agents-empty" className="text-muted text-sm">
          {t(I18nKey.DO_AGENTS$NO_VELQUIN_AGENTS)}
        </p>
      )}
      {agents.data && agents.data.groups.length > 0 && (
        <ul className="flex flex-col gap-1">
          {agents.data.groups.map((group) => {
            const { config } = group;
            return (
              <AgentRow
                key={config.id}
                group={group}
                launcher={launcher}
                error={failure?.configId === config.id ? failure.message : null}
                onOpen={() => void run(config.id, () => launcher.openAgent(group))}
                onOpenSession={(session) =>
                  void run(config.id, () => launcher.open(session, config))
                }
                onNewSession={() => void run(config.id, () => launcher.launch(config))}
              />
            );
          })}
        </ul>
      )}
    </>
  );
}
