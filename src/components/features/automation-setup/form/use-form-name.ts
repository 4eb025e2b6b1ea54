import { useCallback, useSyncExternalStore } from "react";
import {
  getAutomationFormSession,
  subscribeAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import { deriveAutomationName } from "#/utils/automation-setup/form-values.ts";

/** The automation's name as it stands in the form. Empty when there is nothing yet to call by a name. */
export function useFormName(sessionId: string | null): string {
  const subscribe = useCallback(
    (listener: () => void) => subscribeAutomationFormSession(sessionId ?? "", listener),
    [sessionId],
  );
  return useSyncExternalStore(subscribe, () => {
    const { name, prompt } = getAutomationFormSession(sessionId ?? "")?.form ?? {};
    return (name ?? (prompt && deriveAutomationName(prompt)) ?? "").trim();
  });
}
