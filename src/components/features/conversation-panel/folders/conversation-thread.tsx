import type { ConversationThreadNode, RenderConversationRow } from "../types.ts";

type ConversationThreadProps = {
  node: ConversationThreadNode;
  expandedIds: ReadonlySet<string>;
  onToggleExpanded: (conversationId: string) => void;
  /** Told by `isChild` whether it draws a child. */
  renderRow: RenderConversationRow;
  isChild?: boolean;
};

export function ConversationThread(_props: ConversationThreadProps) {
  return null;
}
