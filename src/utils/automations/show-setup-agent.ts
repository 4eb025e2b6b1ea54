export const AUTOMATION_SETUP_SHOW_AGENT_EVENT = "velquin:automation-setup-show-agent";

/** Asks the set-up of an automation to bring its agent back into sight. */
export function showAutomationSetupAgent(): void {
  window.dispatchEvent(new CustomEvent(AUTOMATION_SETUP_SHOW_AGENT_EVENT));
}
