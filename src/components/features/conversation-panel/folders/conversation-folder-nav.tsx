/*
 * Lists the conversation folders and lets the user reorder them by dragging or by key. Both ways
 * end in moveFolder, which works out the new order and writes it to the panel preferences; the
 * folders themselves arrive as a prop, already in order. During a drag, draggedId and dropTarget
 * tell what moves and where it would land. The handlers read the current values through the ref
 * `latest`, so they can keep their identity.
 */
import { type DragEvent, useCallback, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { LongList } from "#/components/shared/long-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import { type DropPosition, moveGroupFolder } from "../grouping/folder-order.ts";
import type { ConversationFolder, FolderLaunchTarget, RenderConversationRow } from "../types.ts";
import { ESTIMATED_ROW_HEIGHT } from "./long-list-of-rows.ts";
import { slideIntoPlace } from "./slide-into-place.ts";
import { ThreadFolder } from "./thread-folder.tsx";

export type ConversationFolderNavProps = {
  /** In the user's order. */
  folders: ConversationFolder[];
  /**
   * A folder whose id is missing here is drawn open.
   */
  collapsedIds: ReadonlySet<string>;
  expandedPreviewIds: ReadonlySet<string>;
  /** What the previews are chosen from; missing for all. */
  discoveryIds?: ReadonlySet<string>;
  onToggleCollapsed: (folderId: string) => void;
  onTogglePreview: (folderId: string) => void;
  isCreating?: boolean;
  activeConversationId: string | null;
  onStartInFolder?: (target: FolderLaunchTarget) => void;
  renderRow: RenderConversationRow;
};

/**
 * Defined outside the component, so the list gets the same function on each draw.
 */
const getFolderId = ({ id }: ConversationFolder) => id;

type DropTarget = { folderId: string; position: DropPosition };

export function ConversationFolderNav({
  folders,
  collapsedIds,
  expandedPreviewIds,
  discoveryIds,
  onToggleCollapsed,
  onTogglePreview,
  isCreating = false,
  activeConversationId,
  onStartInFolder,
  renderRow,
}: ConversationFolderNavProps) {
  const { t } = useTranslation();
  const navRef = useRef<HTMLElement>(null);
  const [draggedId, setDraggedId] = useState<string | null>(null);
  const [dropTarget, setDropTarget] = useState<DropTarget | null>(null);
  const [announcement, setAnnouncement] = useState("");

  // Read by handlers that stay the same, so that a drag draws only the folders that it concerns.
  const latest = useRef({ folders, draggedId });
  // Runs after every draw, as it has no dependency list. Being a layout effect, it is also done
  // when a flushSync returns, which moveByKey relies on.
  useLayoutEffect(() => {
    latest.current = { folders, draggedId };
  });

  const moveFolder = useCallback((folderId: string, targetId: string, position: DropPosition) => {
    const { groupFolderOrder, setGroupFolderOrder } = useConversationPanelPreferences.getState();
    const shownIds = latest.current.folders.map(({ id }) => id);
    const order = moveGroupFolder(groupFolderOrder, shownIds, folderId, targetId, position);
    // Getting the same array back means that nothing moved, so nothing is written or animated.
    if (order === groupFolderOrder) return;
    // flushSync makes React draw at once, so the folders stand in their new places when the
    // callback returns. An ordinary update could come after the positions were needed.
    slideIntoPlace(navRef.current?.querySelectorAll("[data-folder-id]") ?? [], () =>
      flushSync(() => setGroupFolderOrder(order)),
    );
  }, []);
  // Serves a finished drop and is also passed to each folder as onDragEnd, so that a drag without
  // a drop clears both states.
  const endDrag = useCallback(() => {
    setDraggedId(null);
    setDropTarget(null);
  }, []);
  const handleDragOver = useCallback((folderId: string, event: DragEvent<HTMLElement>) => {
    // Null when something other than a folder is dragged, such as a file. Without preventDefault
    // the browser then refuses the drop.
    if (latest.current.draggedId === null) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "move";
    const { top, height } = event.currentTarget.getBoundingClientRect();
    // The upper half means before, the lower half after: with a top of 100 and a height of 40, 119
    // gives "before" and 120 gives "after".
    const position = event.clientY < top + height / 2 ? "before" : "after";
    // The event keeps firing while the pointer rests. Returning the same object spares a draw each
    // time.
    setDropTarget((current) =>
      current?.folderId === folderId && current.position === position
        ? current
        : { folderId, position },
    );
  }, []);
  const handleDragLeave = useCallback((folderId: string) => {
    // Clears only its own mark; if another folder has become the target meanwhile, that one stays.
    setDropTarget((current) => (current?.folderId === folderId ? null : current));
  }, []);
  const handleDrop = useCallback(
    (folderId: string, event: DragEvent<HTMLElement>) => {
      const dragged = latest.current.draggedId;
      if (dragged === null) return;
      event.preventDefault();
      const { top, height } = event.currentTarget.getBoundingClientRect();
      // The half is worked out again from the drop itself, because this lasting handler doesn't
      // see the dropTarget state.
      moveFolder(dragged, folderId, event.clientY < top + height / 2 ? "before" : "after");
      endDrag();
    },
    [moveFolder, endDrag],
  );
  const moveByKey = useCallback(
    (folderId: string, position: DropPosition) => {
      // Noted before the move, while the focused element still has the focus.
      const header = document.activeElement;
      const ids = latest.current.folders.map(({ id }) => id);
      // The neighbour on that side: in [a, b, c], b goes before index 0 or after index 2. At
      // either end the index is -1 or 3, which gives undefined, and nothing happens.
      const target = ids[ids.indexOf(folderId) + (position === "before" ? -1 : 1)];
      if (!target) return;
      moveFolder(folderId, target, position);
      // The browser forgets the focus of an element that changes its place.
      if (header instanceof HTMLElement) header.focus();
      // Read anew, since moveFolder is expected to have drawn the new order by now. Moving b up in
      // [a, b, c] announces its label with "1 / 3".
      const moved = latest.current.folders;
      const index = moved.findIndex(({ id }) => id === folderId);
      setAnnouncement(`${moved[index]?.label}: ${index + 1} / ${moved.length}`);
    },
    [moveFolder],
  );

  return (
    <nav ref={navRef} aria-label={t(I18nKey.SIDEBAR$CONVERSATIONS)}>
      {/* A saved folder may offer thousands of others. */}
      <LongList
        items={folders}
        getKey={getFolderId}
        estimatedItemHeight={ESTIMATED_ROW_HEIGHT}
        renderItem={(folder) => (
          <div className="pb-1">
            <ThreadFolder
              folder={folder}
              isExpanded={!collapsedIds.has(folder.id)}
              isPreviewExpanded={expandedPreviewIds.has(folder.id)}
              isDragged={draggedId === folder.id}
              dropPosition={
                dropTarget?.folderId === folder.id && draggedId !== folder.id
                  ? dropTarget.position
                  : undefined
              }
              isCreating={isCreating}
              activeConversationId={activeConversationId}
              discoveryIds={discoveryIds}
              onToggleExpanded={onToggleCollapsed}
              onTogglePreview={onTogglePreview}
              onStart={onStartInFolder}
              onDragStart={setDraggedId}
              onDragOver={handleDragOver}
              onDragLeave={handleDragLeave}
              onDrop={handleDrop}
              onDragEnd={endDrag}
              onMove={moveByKey}
              renderRow={renderRow}
            />
          </div>
        )}
      />
      <div aria-live="polite" className="sr-only">
        {announcement}
      </div>
    </nav>
  );
}
