/*
 * Switches the keeping alive of an automation's sandbox and confirms it with a toast once the
 * request has succeeded.
 */
import { useTranslation } from "react-i18next";
import { useUpdateAutomationKeepAlive } from "#/hooks/automations/automation-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";

/** Whether the sandbox outlives the runs. */
export function useKeepAliveSwitch({ id, keep_alive }: Automation) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate, isPending } = useUpdateAutomationKeepAlive();
  // Chosen by the value before the change: while it is on, the click switches it off and the text
  // says so.
  const successKey = keep_alive
    ? I18nKey.AUTOMATIONS$KEEP_SANDBOX_ALIVE_OFF_SUCCESS
    : I18nKey.AUTOMATIONS$KEEP_SANDBOX_ALIVE_ON_SUCCESS;
  return {
    isKeepAlivePending: isPending,
    // Sends the opposite of the value last rendered, so the automation passed in has to be
    // current.
    toggleKeepAlive: () =>
      mutate(
        { id, keepAlive: !keep_alive },
        { onSuccess: () => displaySuccessToast(t(successKey)) },
      ),
  };
}
