import { useEffect, useState } from "react";
import {
  getAutomationFormSession,
  subscribeAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import type { AutomationFormSession } from "#/utils/automation-setup/form-session.ts";
import { deriveAutomationName } from "#/utils/automation-setup/form-values.ts";

/** As the form shows it, or empty when there is nothing yet to call by a name. */
function readName(session: AutomationFormSession | null): string {
  const { name, prompt } = session?.form ?? {};
  return (name ?? (prompt && deriveAutomationName(prompt)) ?? "").trim();
}

/** The automation's name as it stands in the form. */
export function useFormName(sessionId: string): string {
  const [name, setName] = useState<string>();
  useEffect(
    () => subscribeAutomationFormSession(sessionId, (session) => setName(readName(session))),
    [sessionId],
  );
  return name ?? readName(getAutomationFormSession(sessionId));
}
