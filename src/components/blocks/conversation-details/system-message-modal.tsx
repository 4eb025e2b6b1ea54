export type SystemMessage = { content: string; tools: unknown[] | null };

/** What the agent was started with. */
export function SystemMessageModal(_props: {
  isOpen: boolean;
  onClose: () => void;
  systemMessage: SystemMessage | null;
}) {
  return null;
}
