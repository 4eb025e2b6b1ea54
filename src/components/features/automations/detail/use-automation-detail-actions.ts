/*
 * Gathers the actions that start with a single click: running the automation, switching it on or
 * off and keeping its sandbox alive. Each hands its request to a mutation, and the pending flags
 * of two of them are passed on for the buttons. Both switches send the opposite of the value last
 * rendered, so two clicks before the next render send the same value twice instead of switching
 * back.
 */
import { useTranslation } from "react-i18next";
import {
  useDispatchAutomation,
  useToggleAutomation,
  useUpdateAutomationKeepAlive,
} from "#/hooks/automations/automation-changes.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

/** What happens at once, without a question. */
export function useAutomationDetailActions({ id, name, enabled, keep_alive }: Automation) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { trackPrebuiltAutomationEnabled } = useTracking();
  const dispatch = useDispatchAutomation();
  const toggle = useToggleAutomation();
  const keepAlive = useUpdateAutomationKeepAlive();
  return {
    isStarting: dispatch.isPending,
    runNow: () =>
      dispatch.mutate(id, {
        onSuccess: () => displaySuccessToast(t(I18nKey.AUTOMATIONS$RUN_NOW_SUCCESS)),
        onError: (error) =>
          displayErrorToast(getApiErrorMessage(error, t(I18nKey.AUTOMATIONS$RUN_NOW_ERROR))),
      }),
    toggle: () => {
      // Counted only when switching on, and before the request goes out, so an attempt that fails
      // is counted as well.
      if (!enabled) trackPrebuiltAutomationEnabled({ automationId: id, automationName: name });
      toggle.mutate({ id, enabled: !enabled });
    },
    isKeepAlivePending: keepAlive.isPending,
    toggleKeepAlive: () =>
      keepAlive.mutate(
        { id, keepAlive: !keep_alive },
        {
          // keep_alive still has the value from before the change, so true picks the text for
          // switching off.
          onSuccess: () =>
            displaySuccessToast(
              t(
                keep_alive
                  ? I18nKey.AUTOMATIONS$KEEP_SANDBOX_ALIVE_OFF_SUCCESS
                  : I18nKey.AUTOMATIONS$KEEP_SANDBOX_ALIVE_ON_SUCCESS,
              ),
            ),
        },
      ),
  };
}
