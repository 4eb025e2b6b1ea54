import type { BackendKind } from "../types.ts";

export type ConversationLayoutsMenuProps = {
  backendKind: BackendKind;
  tagFacets: string[];
  automationNameFacets: string[];
  totalConversationsCount: number;
  /** Missing where not all can be deleted at once. */
  onRequestDeleteAll?: () => void;
};

/** Opens and closes by itself. */
export function ConversationLayoutsMenu(_props: ConversationLayoutsMenuProps) {
  return null;
}
