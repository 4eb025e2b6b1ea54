/*
 * Maps the step a launch is waiting on to the one dialog that asks about it. Nothing is kept here:
 * `step` picks the dialog and fills it, and the user's answers go back through the callbacks of
 * `launch`.
 */
import { InstallServerModal } from "#/components/blocks/mcp/install-dialog/install-server-modal.tsx";
import { BUILT_IN_INTEGRATION_NAMES } from "#/utils/automations/automation-availability.ts";
import { BuiltInIntegrationChoiceModal } from "./built-in-integration-choice-modal.tsx";
import type { LaunchStep } from "./launch-steps.ts";
import { ProviderSetupNoticeModal } from "./provider-setup-notice-modal.tsx";
import { ResponderDeploymentModal } from "./responder-deployment-modal.tsx";
import type { useAutomationLaunch } from "./use-automation-launch.ts";

type LaunchDialogProps = { step: LaunchStep; launch: ReturnType<typeof useAutomationLaunch> };

/** What the user is asked on the way to an automation. */
export function LaunchDialog({ step, launch }: LaunchDialogProps) {
  // Shared by the kinds of step, so it can be read before `kind` is narrowed.
  const { automation } = step;
  // There is no default case, so a new kind in `LaunchStep` needs its own case to show a dialog.
  switch (step.kind) {
    case "responder":
      return (
        <ResponderDeploymentModal
          isPending={launch.isPreparingResponder}
          onClose={launch.cancel}
          onContinueLocal={() => launch.runResponderHere(automation)}
          onOpenUrl={launch.openPage}
        />
      );
    case "built-in":
      return (
        <BuiltInIntegrationChoiceModal
          integration={step.integration}
          isConnected={step.isConnected}
          onClose={launch.cancel}
          onUseBuiltIn={launch.openCloudIntegrations}
          onContinuePolling={() => launch.install(automation)}
        />
      );
    // The providers go along to `install`, unlike in the built-in case, so that they aren't lost
    // once this step is gone.
    case "provider-notice":
      return (
        <ProviderSetupNoticeModal
          automationName={automation.name}
          providers={step.providers.map(
            ({ id, name }) => BUILT_IN_INTEGRATION_NAMES.get(id) ?? name,
          )}
          onContinue={() => launch.install(automation, step.providers)}
          onCancel={launch.cancel}
        />
      );
    case "install": {
      // The queue's type rules out an empty list, so there is a first entry.
      const [entry] = step.queue;
      // The key gives the next server in the queue a fresh modal instead of the state left by the
      // last one.
      return (
        <InstallServerModal
          key={entry.id}
          entry={entry}
          mcpOnly
          onSuccess={() => launch.finishInstall(step)}
          onClose={() => launch.cancelInstall(entry)}
        />
      );
    }
  }
}
