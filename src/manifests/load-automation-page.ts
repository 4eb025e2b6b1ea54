import { hasAutomationInterface, hasAutomationSubPage } from "./automation-interface.ts";

function showUnless(isMissing: boolean): null {
  if (isMissing) throw new Response(null, { status: 404, statusText: "Not Found" });
  return null;
}

// A build without these pages has nothing to show at their addresses.

export const loadAutomationPage = () => showUnless(!hasAutomationInterface());
export const loadAutomationTemplatesPage = () => showUnless(!hasAutomationSubPage("templates"));
export const loadAutomationEventsPage = () => showUnless(!hasAutomationSubPage("events"));
