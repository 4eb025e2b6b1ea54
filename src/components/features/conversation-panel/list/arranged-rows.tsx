/*
 * Connects the rows of the conversation panel with threads, folders and the pinned section.
 * `ThreadList` draws whole threads in one long list, while `useFolderRowRenderer` gives folders a
 * row renderer that puts a thread in place of a row where there are children. Both take the
 * expanded ids and the basic `renderRow` from the caller, so a thread's expansion is not kept
 * here; only the preview state of the pinned rows is.
 */
import { useCallback, useMemo, useState } from "react";
import { LongList } from "#/components/shared/long-list.tsx";
import type { AppConversation } from "#/types/app-conversation.ts";
import { ConversationThread } from "../folders/conversation-thread.tsx";
import { ESTIMATED_ROW_HEIGHT } from "../folders/long-list-of-rows.ts";
import { PinnedConversationsSection } from "../folders/pinned-conversations-section.tsx";
import type { ConversationThreadNode, RenderConversationRow, RowPlace } from "../types.ts";

type ThreadState = {
  expandedIds: ReadonlySet<string>;
  toggleExpanded: (conversationId: string) => void;
  renderRow: RenderConversationRow;
};

/**
 * Defined outside the component, so the list gets the same function on each render.
 */
const getThreadKey = ({ conversation }: ConversationThreadNode) => conversation.id;

/** The conversations in one list, each with those below it that it has started. */
export function ThreadList({
  threads,
  expandedIds,
  toggleExpanded,
  renderRow,
}: ThreadState & { threads: ConversationThreadNode[] }) {
  // Changes only with the expansion or the row renderer, so other renders hand the list the same
  // function. `expandedIds` must be a new set after a toggle, or the old callback would stay.
  const renderThread = useCallback(
    (node: ConversationThreadNode) => (
      <ConversationThread
        node={node}
        expandedIds={expandedIds}
        onToggleExpanded={toggleExpanded}
        renderRow={renderRow}
      />
    ),
    [expandedIds, toggleExpanded, renderRow],
  );
  return (
    <LongList
      items={threads}
      getKey={getThreadKey}
      renderItem={renderThread}
      estimatedItemHeight={ESTIMATED_ROW_HEIGHT}
    />
  );
}

/** Draws what stands in a folder, with the children that stand below it there. */
export function useFolderRowRenderer(
  threads: ConversationThreadNode[],
  { expandedIds, toggleExpanded, renderRow }: ThreadState,
): RenderConversationRow {
  // Holds only top nodes that have children. A conversation nested deeper in a thread isn't found
  // here and is drawn as a plain row if a folder passes it in.
  const parents = useMemo(
    () =>
      new Map(
        threads
          .filter(({ children }) => children.length > 0)
          .map((node) => [node.conversation.id, node]),
      ),
    [threads],
  );
  return useCallback(
    (conversation: AppConversation, place?: RowPlace) => {
      const node = parents.get(conversation.id);
      // Without children there is nothing to expand, so the row is drawn directly with its place
      // in the folder.
      if (!node) return renderRow(conversation, place);
      // The place in the folder is spread first and the place in the thread second, so the thread
      // wins where both set the same field, and the rest of the folder's place still reaches every
      // row.
      return (
        <ConversationThread
          node={node}
          expandedIds={expandedIds}
          onToggleExpanded={toggleExpanded}
          renderRow={(one, placeInThread) => renderRow(one, { ...place, ...placeInThread })}
        />
      );
    },
    [parents, expandedIds, toggleExpanded, renderRow],
  );
}

type PinnedRowsProps = {
  conversations: AppConversation[];
  activeConversationId: string | null;
  hasDivider: boolean;
  renderRow: RenderConversationRow;
};

/** Forgets that it showed all as soon as nothing is pinned any more. */
export function PinnedRows(props: PinnedRowsProps) {
  // Lasts only while this component is mounted. Nothing here resets it, so the caller must stop
  // rendering the component when no pinned conversation is left.
  const [isPreviewExpanded, setIsPreviewExpanded] = useState(false);
  return (
    <PinnedConversationsSection
      {...props}
      isPreviewExpanded={isPreviewExpanded}
      onTogglePreview={() => setIsPreviewExpanded((isExpanded) => !isExpanded)}
    />
  );
}
