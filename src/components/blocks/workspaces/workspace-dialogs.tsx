/*
 * Draws the dialog that the caller names and connects it to the saved workspaces, from which it
 * reads the lists and to which it sends additions and removals. Which one is open is the caller's
 * state.
 */
import {
  useAddWorkspaceParents,
  useAddWorkspaces,
  useRemoveWorkspace,
  useRemoveWorkspaceParent,
} from "#/hooks/workspaces/use-workspace-changes.ts";
import { useWorkspaceOptions } from "#/hooks/workspaces/use-workspace-options.ts";
import { FolderBrowserModal } from "./folder-browser-modal.tsx";
import { ManageWorkspacesModal } from "./manage-workspaces-modal.tsx";

export type WorkspaceDialogName = "add" | "manage";

type WorkspaceDialogsProps = {
  /** Null while none is open. */
  name: WorkspaceDialogName | null;
  onClose: () => void;
  /** Once it is among those that can be chosen. */
  onAdded?: (path: string) => void;
};

/** The dialogs in which the user says which folders he works in. */
export function WorkspaceDialogs({ name, onClose, onAdded }: WorkspaceDialogsProps) {
  const { workspaces, parents } = useWorkspaceOptions();
  // Hooks must run on every render, so they stand before the branches. They also stay in place
  // when the browser closes right after asking for a change.
  const addWorkspaces = useAddWorkspaces();
  const addParents = useAddWorkspaceParents();
  const removeWorkspace = useRemoveWorkspace();
  const removeParent = useRemoveWorkspaceParent();
  if (name === "add") {
    // Only a single folder is reported, and only once it was saved; a parent stands for many, so
    // none is singled out.
    return (
      <FolderBrowserModal
        onClose={onClose}
        onAdd={(folder) =>
          addWorkspaces.mutate([folder], { onSuccess: () => onAdded?.(folder.path) })
        }
        onAddParent={(parent) => addParents.mutate([parent])}
      />
    );
  }
  if (name === "manage") {
    return (
      <ManageWorkspacesModal
        workspaces={workspaces}
        workspaceParents={parents}
        onClose={onClose}
        onRemove={removeWorkspace.mutate}
        onRemoveParent={removeParent.mutate}
      />
    );
  }
  return null;
}
