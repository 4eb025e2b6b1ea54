/** Writes into the form beside the conversation. Whoever sets up nothing never loads the form. */
export async function applyAutomationFormCall(
  { fields, overwrite_user_edits }: Record<string, unknown>,
  conversationId: string,
  event: { id: string; timestamp: string },
): Promise<void> {
  const { applyAutomationFormUpdate, getAutomationFormSession, setAutomationFormSession } =
    await import("#/stores/automation-form-sessions.ts");
  // The agent may be faster than the form.
  if (!getAutomationFormSession(conversationId)) {
    setAutomationFormSession(conversationId, { prompt: "", kind: "prompt" });
  }
  applyAutomationFormUpdate(conversationId, fields, {
    source: "agent",
    overwriteUserEdits: overwrite_user_edits === true,
    eventId: event.id,
    updatedAt: event.timestamp,
  });
}
