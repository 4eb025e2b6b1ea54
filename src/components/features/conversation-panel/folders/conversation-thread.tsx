/*
 * Draws a conversation's row and, if it has started others, a button that opens a nested list of
 * them. The component renders itself for every child, so a thread can be of any depth, and hands
 * the same set, callback and row renderer down unchanged. It keeps no state: a click only reports
 * the conversation's id, and the caller answers with a new expandedIds.
 */
import { ChevronDown, ChevronRight } from "lucide-react";
import { useCallback } from "react";
import { useTranslation } from "react-i18next";
import { LongList } from "#/components/shared/long-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import type { ConversationThreadNode, RenderConversationRow } from "../types.ts";
import { ESTIMATED_ROW_HEIGHT } from "./long-list-of-rows.ts";

type ConversationThreadProps = {
  node: ConversationThreadNode;
  /**
   * One set serves the whole tree; a conversation whose id isn't in it is drawn with its children
   * closed.
   */
  expandedIds: ReadonlySet<string>;
  onToggleExpanded: (conversationId: string) => void;
  /** Told by `isChild` whether it draws a child. */
  renderRow: RenderConversationRow;
  isChild?: boolean;
};

const getNodeKey = ({ conversation }: ConversationThreadNode) => conversation.id;

/** A conversation, and below it those that it has started. */
export function ConversationThread({
  node: { conversation, children },
  expandedIds,
  onToggleExpanded,
  renderRow,
  isChild = false,
}: ConversationThreadProps) {
  const { t } = useTranslation();
  // Stays the same function until one of its three inputs changes. Whatever the depth, what is
  // drawn here has isChild set, so a grandchild is drawn as a child too.
  const renderChild = useCallback(
    (child: ConversationThreadNode) => (
      <ConversationThread
        node={child}
        expandedIds={expandedIds}
        onToggleExpanded={onToggleExpanded}
        renderRow={renderRow}
        isChild
      />
    ),
    [expandedIds, onToggleExpanded, renderRow],
  );
  const row = renderRow(conversation, { isChild });
  // This return has to stay below the hooks, as a conversation may get its first child between two
  // renders.
  if (children.length === 0) return row;

  const isExpanded = expandedIds.has(conversation.id);
  const label = t(I18nKey.CONVERSATION_PANEL$SUB_CONVERSATIONS, { count: children.length });
  // The element with this id exists only while the thread is expanded.
  const regionId = `conversation-sub-conversations-region-${conversation.id}`;
  const Chevron = isExpanded ? ChevronDown : ChevronRight;
  return (
    <>
      {row}
      <button
        type="button"
        aria-expanded={isExpanded}
        aria-controls={regionId}
        onClick={() => onToggleExpanded(conversation.id)}
        className="text-muted hover:bg-interactive-hover hover:text-contrast ms-4 flex cursor-pointer items-center gap-1 rounded-md px-2 py-1 text-xs pointer-coarse:min-h-11"
      >
        <Chevron aria-hidden className="size-3.5 shrink-0 rtl:-scale-x-100" />
        {label}
      </button>
      {isExpanded && (
        <div
          id={regionId}
          role="group"
          aria-label={label}
          className="border-border ms-4 border-s ps-1"
        >
          <LongList
            items={children}
            getKey={getNodeKey}
            renderItem={renderChild}
            estimatedItemHeight={ESTIMATED_ROW_HEIGHT}
          />
        </div>
      )}
    </>
  );
}
