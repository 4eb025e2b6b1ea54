/*
 * Gives a function that reports the click to tracking, adds an empty automation form and goes to
 * the setup page.
 */
import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { addPageForm } from "#/stores/automation-form-sessions.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";

/** Opens an empty form for an automation, of a factory if one is given. */
export function useStartAutomationSetup(factoryId?: string): () => void {
  const { kind: backendKind } = useActiveBackend().backend;
  const { navigate } = useNavigation();
  const { trackAutomationCreatedButton } = useTracking();
  return () => {
    trackAutomationCreatedButton({ backendKind });
    // The form is added before the navigation starts, so it is already there when the page opens.
    // The factory goes into both the form and the path; without one, factoryId is undefined.
    addPageForm({ ...EMPTY_AUTOMATION_FORM_SESSION, factoryId });
    void navigate(withFactoryParam("/automations/setup", factoryId));
  };
}
