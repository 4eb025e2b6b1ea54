/*
 * Puts the files panel together: notices on top, the row of opened files, then the tree beside the
 * content of the selected file. Opened paths and the selection live in a store that serves one
 * conversation at a time and is filled from local storage when another is shown. Tree and row both
 * select through the same function, and the selected path decides whether the content column or an
 * empty state appears. Refreshing works through a shared revision count and the query cache,
 * without touching the selection.
 */
import { useQueryClient } from "@tanstack/react-query";
import { MousePointerClick, RefreshCw } from "lucide-react";
import { useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import { FileTreeView } from "#/components/blocks/files/file-tree-view.tsx";
import { ResizeHandle } from "#/components/shared/resize-handle.tsx";
import { WORKSPACE_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useConversationLocalState } from "#/hooks/use-conversation-local-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useResizableWidth } from "#/hooks/page/use-resizable-width.ts";
import { useWorkspaceFiles } from "#/hooks/workspace-files/use-workspace-files.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useFileRevisionStore } from "#/stores/file-revision-store.ts";
import { useFilesTabStore } from "#/stores/files-tab-store.ts";
import { getConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { cn } from "#/utils/cn.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";
import { UnreadableText } from "../unreadable-text.tsx";
import { WaitingForRuntime } from "../waiting-for-runtime.tsx";
import { FileContentColumn } from "./file-content-column.tsx";
import { FileDiscoverySettingsControl } from "./file-discovery-settings.tsx";
import { FileQuickRow } from "./file-quick-row.tsx";
import { ToolbarButton } from "./toolbar-button.tsx";

/**
 * One shared array, because the selector below is compared shallowly: a new [] on each call would
 * count as a change each time and keep the component rendering.
 */
const NO_PATHS: readonly string[] = [];

/** The files that the user has opened in this conversation, also before a reload. */
function useOpenFiles(conversationId: string) {
  // While the store still holds another conversation, its paths are hidden, so they can't appear
  // under this one even for a single render.
  const { isCurrent, openPaths, selectedPath } = useFilesTabStore(
    useShallow((store) => {
      const isCurrent = store.selectedConversationId === conversationId;
      return {
        isCurrent,
        openPaths: isCurrent ? store.openPaths : NO_PATHS,
        selectedPath: isCurrent ? store.selectedPath : null,
      };
    }),
  );
  // A layout effect, so that the stored paths are in place before the browser paints and the empty
  // row doesn't flash. Once the store has taken over this conversation, isCurrent is true and the
  // effect does nothing.
  useLayoutEffect(() => {
    if (isCurrent) return;
    const { filesTabOpenPaths, filesTabSelectedPath } = getConversationState(conversationId);
    useFilesTabStore
      .getState()
      .hydrateForConversation(conversationId, filesTabOpenPaths, filesTabSelectedPath);
  }, [isCurrent, conversationId]);
  return { openPaths, selectedPath };
}

function RefreshButton() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const [isRefreshing, setIsRefreshing] = useState(false);
  async function refresh(): Promise<void> {
    setIsRefreshing(true);
    // The HTML preview uses this count as the key of its frame. Bumping it reloads the pictures
    // and styles of a page even if the text fetched again is the same.
    useFileRevisionStore.getState().bump();
    const { files, fileContents } = WORKSPACE_QUERY_KEYS;
    // Marks the list and the contents as stale, and waits for the queries in use to be fetched
    // again. Until then the button stays disabled and its icon spins.
    await Promise.all(
      [files, fileContents].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
    );
    setIsRefreshing(false);
  }
  return (
    <ToolbarButton label={t(I18nKey.FILES$REFRESH)} disabled={isRefreshing} onClick={refresh}>
      <RefreshCw aria-hidden className={cn(isRefreshing && "animate-spin")} />
    </ToolbarButton>
  );
}

/** The workspace of the open conversation: its files, and what they hold. */
export function FilesTab() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const conversationId = useOptionalConversationId().conversationId ?? "";
  const files = useWorkspaceFiles();
  const { openPaths, selectedPath } = useOpenFiles(conversationId);
  // Taken from the store without subscribing, since only its functions are needed here.
  const { setSelectedPath, closeOpenPath } = useFilesTabStore.getState();
  const { state, setFilesTabTreeVisible, setFilesTabContentViewMode } =
    useConversationLocalState(conversationId);
  const { filesTabContentViewMode: viewMode } = state;
  // On a phone a file needs all the room, until the user asks for another.
  const isPhone = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  const [isTreeWanted, setIsTreeWanted] = useState(false);
  // On a phone the tree shows while no file is selected or when asked for; elsewhere the setting
  // stored for the conversation decides.
  const isTreeVisible = isPhone ? isTreeWanted || selectedPath === null : state.filesTabTreeVisible;
  // The phone's choice stays in this component, so hiding the tree there doesn't change the stored
  // setting for wider screens.
  const setIsTreeVisible = isPhone ? setIsTreeWanted : setFilesTabTreeVisible;

  const bodyRef = useRef<HTMLDivElement>(null);
  // The width is kept between 160 and 480 pixels, starting at 224, but the tree's own class also
  // caps it at half of the body: in a body 300 pixels wide it takes at most 150.
  const { drawerWidth, isDragging, handleMouseDown } = useResizableWidth({
    containerRef: bodyRef,
    defaultWidth: 224,
    minWidth: 160,
    maxWidth: 480,
    storageKey: "files-tab-tree-width",
    enabled: isTreeVisible,
    edge: "left",
  });
  function selectFile(path: string): void {
    setSelectedPath(path, conversationId);
    // On a phone this makes the tree give way to the file just chosen. On wider screens the flag
    // isn't read.
    setIsTreeWanted(false);
  }

  // Stands below all hooks, because they must run in the same order whether or not the list is
  // loading.
  if (files.isLoading) {
    return <p className="text-muted p-4 text-sm">{t(I18nKey.FILES$LOADING_FILES)}</p>;
  }
  return (
    <div data-testid="files-tab" className="flex h-full min-h-0 flex-col">
      {files.isTruncated && (
        <p role="status" className="border-border-subtle text-muted border-b px-3 py-1.5 text-xs">
          {t(I18nKey.FILES$DISCOVERY_TRUNCATED, { count: files.data?.length })}
        </p>
      )}
      {files.isReady && (files.error || !files.data) && (
        <p className="border-border-subtle text-muted border-b px-3 py-1.5 text-xs">
          <UnreadableText error={files.error} />
        </p>
      )}
      <FileQuickRow
        openPaths={openPaths}
        selectedPath={selectedPath}
        onSelectFile={selectFile}
        onCloseFile={closeOpenPath}
        isTreeVisible={isTreeVisible}
        onToggleTree={() => setIsTreeVisible(!isTreeVisible)}
        actions={
          <>
            <FileDiscoverySettingsControl workingDir={files.workingDir} />
            <RefreshButton />
          </>
        }
      />
      <div ref={bodyRef} className="flex min-h-0 flex-1">
        {isTreeVisible && (
          <>
            <div className="max-w-1/2 shrink-0" style={{ width: drawerWidth }}>
              {files.data ? (
                <FileTreeView
                  key={conversationId}
                  treeId={conversationId}
                  paths={files.data}
                  selectedPath={selectedPath}
                  onSelectFile={selectFile}
                />
              ) : (
                !files.isReady && <WaitingForRuntime />
              )}
            </div>
            <ResizeHandle
              onMouseDown={handleMouseDown}
              isDragging={isDragging}
              className="border-border-subtle border-s"
            />
          </>
        )}
        {selectedPath === null ? (
          <ConversationTabEmptyState icon={<MousePointerClick />} className="min-w-0 flex-1">
            {t(I18nKey.FILES$NO_FILE_SELECTED)}
          </ConversationTabEmptyState>
        ) : (
          <FileContentColumn
            path={selectedPath}
            viewMode={viewMode}
            onChangeViewMode={setFilesTabContentViewMode}
          />
        )}
      </div>
    </div>
  );
}
