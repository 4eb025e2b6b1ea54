/*
 * Keeps the draft of an automation form with the conversation that continues it, also when the
 * conversation's id changes. The store of drafts is imported on demand, so both functions are
 * async.
 */
import { markAutomationSetupHandoff } from "#/stores/automation-setup-handoffs.ts";
import type { AutomationFormSession } from "#/utils/automation-setup/form-session.ts";

/** The form goes on beside the conversation with its agent. */
export async function handOverAutomationSetup(
  conversationId: string,
  draft: AutomationFormSession,
): Promise<void> {
  const { setAutomationFormSession } = await import("#/stores/automation-form-sessions.ts");
  setAutomationFormSession(conversationId, draft);
  // Marked last, so that whoever sees the mark finds the draft.
  markAutomationSetupHandoff(conversationId);
}

/** A start task has become its conversation. */
export async function moveAutomationSetup(fromId: string, toId: string): Promise<void> {
  // Comes before the first await, so the new id is marked as soon as this is called.
  markAutomationSetupHandoff(toId);
  const { clearAutomationFormSession, getAutomationFormSession, setAutomationFormSession } =
    await import("#/stores/automation-form-sessions.ts");
  const draft = getAutomationFormSession(fromId);
  // A draft already at the new id isn't overwritten.
  if (!draft || getAutomationFormSession(toId)) return;
  // Stored before the old one is cleared, so the draft isn't without a place in between.
  setAutomationFormSession(toId, draft);
  clearAutomationFormSession(fromId);
}
