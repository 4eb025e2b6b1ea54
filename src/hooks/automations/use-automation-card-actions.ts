/*
 * Bundles the actions of an automation with the flags that tell which are allowed. Running,
 * cancelling and toggling pass their mutation to `tell`, which turns the outcome into a toast;
 * editing only navigates. These mutations are quiet, so `tell` is where the user learns of a
 * failure.
 */
import { useTranslation } from "react-i18next";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationEditPath } from "#/manifests/automation-routes.ts";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { isRunActive } from "#/utils/automations/run-outcome.ts";
import { readFactoryContext, withFactoryParam } from "#/utils/automations/factory-paths.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import {
  useCancelAutomationRun,
  useDispatchAutomation,
  useToggleAutomation,
} from "./automation-changes.ts";
import { useAutomationEditPermissions } from "./use-automation-permissions.ts";

/** What the user may do with an automation, and what happens at once, without a question. */
export function useAutomationCardActions(
  automation: Automation,
  latestRun: AutomationRun | null | undefined,
) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate, currentPath, currentSearch } = useNavigation();
  const permissions = useAutomationEditPermissions(automation);
  const dispatching = useDispatchAutomation();
  const cancelling = useCancelAutomationRun();
  const toggling = useToggleAutomation();
  const { trackPrebuiltAutomationEnabled } = useTracking();
  const { id, name, enabled } = automation;
  // Null unless the latest run is still active; canCancel and cancelRun both rest on it.
  const activeRun = isRunActive(latestRun) ? latestRun : null;

  /** Also when the user has moved on meanwhile. */
  async function tell(work: Promise<unknown>, success: I18nKey | null, failure: I18nKey) {
    // Awaits the promise of mutateAsync, because callbacks passed to mutate are dropped once the
    // component has unmounted.
    try {
      await work;
      if (success) displaySuccessToast(t(success));
    } catch (error) {
      // The error ends here, so the promise of `tell` resolves after a failure too and callers
      // needn't catch.
      displayErrorToast(getApiErrorMessage(error, t(failure)));
    }
  }

  return {
    ...permissions,
    canCancel: permissions.canManage && activeRun !== null && !cancelling.isPending,
    isRunPending: dispatching.isPending,
    runNow: () =>
      tell(
        dispatching.mutateAsync(id),
        I18nKey.AUTOMATIONS$RUN_NOW_SUCCESS,
        I18nKey.AUTOMATIONS$RUN_NOW_ERROR,
      ),
    async cancelRun() {
      // Checked again, since the function can be called without a look at canCancel.
      if (!activeRun) return;
      await tell(
        cancelling.mutateAsync({ automationId: id, runId: activeRun.id }),
        I18nKey.AUTOMATIONS$CANCEL_RUN_SUCCESS,
        I18nKey.AUTOMATIONS$CANCEL_RUN_ERROR,
      );
    },
    edit() {
      // Takes the factory of the current address along to the edit page.
      const factoryId = readFactoryContext(currentPath, currentSearch);
      void navigate(withFactoryParam(automationEditPath(id), factoryId));
    },
    toggle() {
      // `enabled` is the state before the switch, so this counts attempts to turn on, before the
      // answer is known.
      if (!enabled) trackPrebuiltAutomationEnabled({ automationId: id, automationName: name });
      // Null means no toast on success. With `enabled` true the request carries false, and a
      // failure gets the text for turning off.
      void tell(
        toggling.mutateAsync({ id, enabled: !enabled }),
        null,
        enabled ? I18nKey.AUTOMATIONS$TURN_OFF_ERROR : I18nKey.ERROR$GENERIC,
      );
    },
  };
}
