/*
 * Holds the open files and the selected one for a single conversation at a time. Two pure
 * functions work out the next state for selecting and closing; the store's actions apply them and
 * then write the result to that conversation's stored state. Hydrating goes the other way and
 * writes nothing back.
 */
import { create } from "zustand";
import { setConversationState } from "#/utils/conversations/conversation-local-storage.ts";

type OpenFiles = {
  selectedPath: string | null;
  selectedConversationId: string | null;
  /** Relative to the workspace, in the order in which they were opened. */
  openPaths: readonly string[];
};

type FilesTabState = OpenFiles & {
  setSelectedPath: (path: string | null, conversationId?: string | null) => void;
  closeOpenPath: (path: string) => void;
  /** Takes over what the conversation's stored state remembers. */
  hydrateForConversation: (
    conversationId: string,
    openPaths: readonly string[],
    selectedPath: string | null,
  ) => void;
};

export function selectPath(
  files: OpenFiles,
  path: string | null,
  conversationId: string | null,
): OpenFiles {
  // Paths of another conversation are dropped, not carried over. An omitted id counts as null, so
  // it also empties the list of a named conversation.
  const openPaths = conversationId === files.selectedConversationId ? files.openPaths : [];
  return {
    selectedPath: path,
    selectedConversationId: conversationId,
    openPaths: path === null || openPaths.includes(path) ? openPaths : [...openPaths, path],
  };
}

export function closePath(files: OpenFiles, path: string): OpenFiles {
  const index = files.openPaths.indexOf(path);
  if (index === -1) return files;
  const openPaths = files.openPaths.toSpliced(index, 1);
  if (path !== files.selectedPath) return { ...files, openPaths };
  // The index now points at the right-hand neighbour: closing "b" of a, b, c selects "c". Past the
  // end the new last path is taken, and null when none is left.
  return { ...files, openPaths, selectedPath: openPaths[index] ?? openPaths.at(-1) ?? null };
}

function persist({ selectedConversationId, openPaths, selectedPath }: OpenFiles): void {
  // Without a conversation there is nowhere to store the files, so they live in memory only.
  if (!selectedConversationId) return;
  setConversationState(selectedConversationId, {
    filesTabOpenPaths: openPaths,
    filesTabSelectedPath: selectedPath,
  });
}

/** The files that the open conversation's files tab holds. */
export const useFilesTabStore = create<FilesTabState>()((set, get) => ({
  selectedPath: null,
  selectedConversationId: null,
  openPaths: [],
  setSelectedPath: (path, conversationId = null) => {
    set((state) => selectPath(state, path, conversationId));
    persist(get());
  },
  closeOpenPath: (path) => {
    if (!get().openPaths.includes(path)) return;
    set((state) => closePath(state, path));
    persist(get());
  },
  // The selection has to be one of the open paths, or it would point at a tab that isn't there.
  hydrateForConversation: (selectedConversationId, openPaths, selectedPath) =>
    set({
      selectedConversationId,
      openPaths,
      selectedPath: selectedPath !== null && openPaths.includes(selectedPath) ? selectedPath : null,
    }),
}));
