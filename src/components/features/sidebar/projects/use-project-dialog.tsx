/*
 * Holds which project the dialog is open for, and returns that dialog as a node which the caller
 * has to render itself.
 */
import type { Project } from "@velquin/agent-server-client";
import { lazy, type ReactNode, Suspense, useState } from "react";

/**
 * React's lazy expects a default export, so the named one is wrapped. The import starts when the
 * modal first renders.
 */
const EditProjectModal = lazy(async () => {
  const { EditProjectModal } = await import("#/components/blocks/projects/edit-project-modal.tsx");
  return { default: EditProjectModal };
});

export type ProjectDialog = { project: Project; confirmingDelete?: boolean };

/** For whoever shows a list of projects: the dialog stays when the list goes. */
export function useProjectDialog(): {
  dialog: ReactNode;
  openDialog: (dialog: ProjectDialog) => void;
} {
  // The state setter itself is handed out as openDialog: its identity never changes, which suits
  // the memo of the project rows.
  const [shown, openDialog] = useState<ProjectDialog | null>(null);
  const close = () => openDialog(null);
  return {
    openDialog,
    dialog: shown && (
      <Suspense>
        <EditProjectModal {...shown} onClose={close} onDeleted={close} />
      </Suspense>
    ),
  };
}
