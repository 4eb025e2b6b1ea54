export type ConversationConfigurationSection = "secrets" | "mcp" | "models";

/** Adds something to a conversation that is already running. */
export function ConversationConfigurationModal(_props: {
  conversationId: string;
  section: ConversationConfigurationSection;
  onClose: () => void;
}) {
  return null;
}
