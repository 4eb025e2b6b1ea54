import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import {
  PENDING_NEW_AUTOMATION_SESSION_ID,
  setAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";

/** Opens an empty form for an automation, of a factory if one is given. */
export function useStartAutomationSetup(factoryId?: string): () => void {
  const { kind: backendKind } = useActiveBackend().backend;
  const { navigate } = useNavigation();
  const { trackAutomationCreatedButton } = useTracking();
  return () => {
    trackAutomationCreatedButton({ backendKind });
    const draft = { ...EMPTY_AUTOMATION_FORM_SESSION, factoryId };
    setAutomationFormSession(PENDING_NEW_AUTOMATION_SESSION_ID, draft);
    void navigate(withFactoryParam("/automations/setup", factoryId));
  };
}
