/*
 * Tells which overview sections and git parts are pinned in the open conversation, and changes
 * that. The stored lists hold what is unpinned, not what is pinned. The predicates hand them to
 * the shared helpers, and each toggle writes back a whole new list worked out from the one of the
 * current render.
 */
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationLocalState } from "#/hooks/use-conversation-local-state.ts";
import {
  type ConversationOverviewGitPart,
  type ConversationOverviewSection,
  isOverviewGitPartPinned,
  isOverviewSectionPinned,
} from "#/utils/conversations/conversation-local-storage.ts";

export type OverviewPins = {
  isSectionPinned: (section: ConversationOverviewSection) => boolean;
  isGitPartPinned: (part: ConversationOverviewGitPart) => boolean;
  toggleSection: (section: ConversationOverviewSection) => void;
  toggleGitPart: (part: ConversationOverviewGitPart) => void;
};

/**
 * Since the lists hold unpinned items, adding one unpins it and dropping one pins it again. From
 * ["git"], toggling "git" gives [] and toggling "workspace" gives ["git", "workspace"]. The given
 * list is left unchanged.
 */
const toggle = <Item>(list: readonly Item[], item: Item): readonly Item[] =>
  list.includes(item) ? list.filter((other) => other !== item) : [...list, item];

/**
 * What the overview of the open conversation shows. One component asks and hands it on: before the
 * conversation has an id, others would not see its changes.
 */
export function useOverviewPins(): OverviewPins {
  const { conversationId } = useConversationId();
  const { state, setUnpinnedOverviewSections, setUnpinnedOverviewGitParts } =
    useConversationLocalState(conversationId);
  const { unpinnedOverviewSections, unpinnedOverviewGitParts } = state;
  return {
    isSectionPinned: (section) => isOverviewSectionPinned(section, unpinnedOverviewSections),
    isGitPartPinned: (part) => isOverviewGitPartPinned(part, unpinnedOverviewGitParts),
    toggleSection: (section) =>
      setUnpinnedOverviewSections(toggle(unpinnedOverviewSections, section)),
    toggleGitPart: (part) => setUnpinnedOverviewGitParts(toggle(unpinnedOverviewGitParts, part)),
  };
}
