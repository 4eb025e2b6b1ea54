import { useLocation, useNavigate, useParams } from "react-router";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { automationListPath } from "#/manifests/automation-routes.ts";
import { SETUP_REGISTRY } from "#/manifests/setup-registry.ts";

/** It shares much with the conversation's page, which would have to wait for more of it. */
const AutomationSetupDialog = createLaterComponent(
  async () => (await import("./automation-setup-dialog.tsx")).AutomationSetupDialog,
  { isContent: true },
);

/** The form of the ready-made automation that the address names. */
export function AutomationSetupRoute() {
  const { automationId = "" } = useParams();
  const { key } = useLocation();
  const navigate = useNavigate();
  const entry = SETUP_REGISTRY.findById(automationId);
  if (!entry) return null;

  function close(): void {
    // So the first entry of the history is called: there is nothing to go back to.
    if (key === "default") void navigate(automationListPath(), { replace: true });
    else void navigate(-1);
  }
  return <AutomationSetupDialog key={automationId} entry={entry} onClose={close} />;
}
