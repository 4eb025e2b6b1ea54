/*
 * Draws a folder with a header that opens and closes it, a button that starts a conversation in
 * it, and its rows through PreviewRows. The header is also the handle that moves the folder, by
 * dragging or with Alt and an arrow key, while the whole section takes the drop. No state is held
 * here: events go to the caller with the folder's id, and the outcome comes back as props.
 */
import { Folder, FolderOpen, Plus } from "lucide-react";
import { type DragEvent, type KeyboardEvent, memo, useCallback, useId } from "react";
import { useTranslation } from "react-i18next";
import { moveThroughRow } from "#/components/shared/move-through-row.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { cn } from "#/utils/cn.ts";
import type { DropPosition } from "../grouping/folder-order.ts";
import type { ConversationFolder, FolderLaunchTarget, RenderConversationRow } from "../types.ts";
import { PreviewRows } from "./preview-rows.tsx";
import { showFolderAsDragImage } from "./show-folder-as-drag-image.ts";

export type ThreadFolderProps = {
  folder: ConversationFolder;
  isExpanded: boolean;
  /**
   * Matters only while the folder itself is expanded, as its rows aren't mounted otherwise.
   */
  isPreviewExpanded: boolean;
  isDragged: boolean;
  /** Where the dragged folder would go; missing where it isn't over this one. */
  dropPosition?: DropPosition;
  /**
   * Disables the button that starts a conversation, so a second click can't start another
   * meanwhile.
   */
  isCreating: boolean;
  activeConversationId: string | null;
  discoveryIds?: ReadonlySet<string>;
  onToggleExpanded: (folderId: string) => void;
  onTogglePreview: (folderId: string) => void;
  /**
   * The button needs this and the folder's own launch, which folders made of tags don't have.
   */
  onStart?: (target: FolderLaunchTarget) => void;
  onDragStart: (folderId: string) => void;
  /**
   * The event goes along because a browser allows a drop only where dragover is cancelled, and
   * that isn't done here.
   */
  onDragOver: (folderId: string, event: DragEvent<HTMLElement>) => void;
  onDragLeave: (folderId: string) => void;
  onDrop: (folderId: string, event: DragEvent<HTMLElement>) => void;
  onDragEnd: () => void;
  /** By the keyboard: one place up or down. */
  onMove: (folderId: string, position: DropPosition) => void;
  renderRow: RenderConversationRow;
};

/**
 * The callbacks take the folder's id, so the caller can give the same functions to every folder; a
 * closure for each would defeat the memo.
 */
export const ThreadFolder = memo(function ThreadFolder({
  folder,
  isExpanded,
  isPreviewExpanded,
  isDragged,
  dropPosition,
  isCreating,
  activeConversationId,
  discoveryIds,
  onToggleExpanded,
  onTogglePreview,
  onStart,
  onDragStart,
  onDragOver,
  onDragLeave,
  onDrop,
  onDragEnd,
  onMove,
  renderRow,
}: ThreadFolderProps) {
  const { t } = useTranslation();
  const { id, label, launch } = folder;
  // Two folders may have the same name, and a long one is cut.
  const place = launch?.workingDir ?? launch?.repository?.name ?? label;
  // The folder's own id may hold blanks, at which aria-labelledby and aria-controls would split it
  // into several ids, so generated ones are used.
  const headerId = useId();
  const contentId = useId();
  // Names the folder, as a conversation with several tags has a row in each of theirs.
  const renderFolderRow = useCallback(
    (conversation: AppConversation) => renderRow(conversation, { folderId: id }),
    [renderRow, id],
  );

  function handleDragStart(event: DragEvent<HTMLElement>) {
    event.stopPropagation();
    event.dataTransfer.effectAllowed = "move";
    event.dataTransfer.setData("text/plain", id);
    // A drag image can be set only during this event. It is made of copies of the section's
    // children, so the opacity that isDragged puts on the section itself doesn't hide it.
    showFolderAsDragImage(event);
    onDragStart(id);
  }
  function handleKeyDown(event: KeyboardEvent) {
    // Arrow keys without Alt do nothing here and bubble up to moveThroughRow.
    if (!event.altKey || (event.key !== "ArrowUp" && event.key !== "ArrowDown")) return;
    event.preventDefault();
    onMove(id, event.key === "ArrowUp" ? "before" : "after");
  }

  // Names what a click will do, not the present state.
  const toggleLabel = isExpanded
    ? I18nKey.CONVERSATION_PANEL$COLLAPSE_FOLDER
    : I18nKey.CONVERSATION_PANEL$EXPAND_FOLDER;
  // While dragged, the section turns transparent but stays in the document: it keeps its space,
  // and the header can still get its dragend. The element that aria-controls points to also stays
  // when the folder is closed; only its rows go.
  return (
    <section
      aria-labelledby={headerId}
      data-folder-id={id}
      onDragOver={(event) => onDragOver(id, event)}
      onDragLeave={(event) => {
        // Moving on to something within the folder isn't leaving it.
        if (!(
          event.relatedTarget instanceof Node && event.currentTarget.contains(event.relatedTarget)
        )) {
          // Also reached when relatedTarget is null, as when the pointer leaves the window.
          onDragLeave(id);
        }
      }}
      onDrop={(event) => onDrop(id, event)}
      className={cn("relative flex flex-col", isDragged && "opacity-0")}
    >
      {dropPosition && (
        <div
          aria-hidden
          className={cn(
            "bg-accent pointer-events-none absolute inset-x-0 z-10 h-0.5",
            dropPosition === "before" ? "top-0" : "bottom-0",
          )}
        />
      )}
      <div
        onKeyDown={moveThroughRow}
        className="hover:bg-interactive-hover flex items-center rounded-md"
      >
        <button
          id={headerId}
          type="button"
          draggable
          aria-label={t(toggleLabel, { label })}
          title={place}
          aria-expanded={isExpanded}
          aria-controls={contentId}
          aria-keyshortcuts="Alt+ArrowUp Alt+ArrowDown"
          onClick={() => onToggleExpanded(id)}
          onKeyDown={handleKeyDown}
          onDragStart={handleDragStart}
          onDragEnd={(event) => {
            // dragend comes after a cancelled drag as well as after a drop, so the caller can end
            // the drag's state here in both cases.
            event.stopPropagation();
            onDragEnd();
          }}
          className="group/header text-muted hover:text-contrast flex min-w-0 flex-1 cursor-pointer items-center gap-2 rounded-md px-2 py-1.5 text-start text-sm pointer-coarse:min-h-11"
        >
          <FolderIcon isOpen={isExpanded} className="group-hover/header:hidden" />
          <FolderIcon isOpen={!isExpanded} className="hidden group-hover/header:block" />
          <span className="truncate">{label}</span>
        </button>
        {launch && onStart && (
          <button
            type="button"
            tabIndex={-1}
            aria-label={t(I18nKey.CONVERSATION_PANEL$ADD_CONVERSATION_TO_GROUP, { label })}
            title={t(I18nKey.CONVERSATION_PANEL$ADD_CONVERSATION_TO_GROUP, { label: place })}
            disabled={isCreating}
            onClick={() => onStart(launch)}
            className="text-muted hover:text-contrast flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md disabled:cursor-not-allowed disabled:opacity-50 pointer-coarse:size-11"
          >
            <Plus aria-hidden className="size-4" />
          </button>
        )}
      </div>
      <div id={contentId} hidden={!isExpanded} className="flex flex-col">
        {isExpanded && (
          <PreviewRows
            conversations={folder.conversations}
            isExpanded={isPreviewExpanded}
            onToggle={() => onTogglePreview(id)}
            activeConversationId={activeConversationId}
            discoveryIds={discoveryIds}
            renderRow={renderFolderRow}
          />
        )}
      </div>
    </section>
  );
});

/**
 * The header holds two of these in opposite states and swaps them on hover, so pointing at an open
 * folder shows it closed, as a click would leave it.
 */
function FolderIcon({ isOpen, className }: { isOpen: boolean; className: string }) {
  const Icon = isOpen ? FolderOpen : Folder;
  return <Icon aria-hidden className={cn("size-4 shrink-0", className)} />;
}
