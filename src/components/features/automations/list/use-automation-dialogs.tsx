/*
 * Supplies the handlers for the automations' controls and the dialogs that belong to them.
 * Deleting and moving first store the automation in state, which opens the matching dialog, while
 * exporting starts at once. The caller has to render dialogs as well, or those two handlers would
 * show nothing.
 */
import { lazy, type ReactNode, Suspense, useMemo, useState } from "react";
import { DeleteConfirmationModal } from "#/components/shared/modals/delete-confirmation-modal.tsx";
import { useDeleteAutomation } from "#/hooks/automations/automation-changes.ts";
import { useExportAutomation } from "#/hooks/automations/use-export-automation.ts";
import type { Automation } from "#/types/automation.ts";
import type { AutomationHandlers } from "./automation-controls.tsx";

const ChangeFactoryModal = lazy(async () => {
  // React's lazy expects a default export, so the named one is repacked; the module loads when the
  // dialog is first shown.
  const { ChangeFactoryModal: Modal } =
    await import("#/components/blocks/automations/change-factory-modal.tsx");
  return { default: Modal };
});

/** What the cards call, and the dialogs that ask first. */
export function useAutomationDialogs({ canChangeFactory }: { canChangeFactory: boolean }): {
  handlers: AutomationHandlers;
  dialogs: ReactNode;
} {
  const [deleted, setDeleted] = useState<Automation | null>(null);
  const [moved, setMoved] = useState<Automation | null>(null);
  const { mutate: deleteAutomation } = useDeleteAutomation();
  const { mutate: exportAutomation } = useExportAutomation();
  // Keeps the same object when a dialog opens or closes. Without canChangeFactory the
  // onChangeFactory key is absent, since spreading false adds nothing.
  const handlers = useMemo(
    () => ({
      onDelete: setDeleted,
      onExport: (automation: Automation) => exportAutomation(automation),
      ...(canChangeFactory && { onChangeFactory: setMoved }),
    }),
    [canChangeFactory, exportAutomation],
  );
  return {
    handlers,
    dialogs: (
      <>
        {deleted && (
          <DeleteConfirmationModal
            isOpen
            automationName={deleted.name}
            confirmTestId="automation-delete-confirm"
            onCancel={() => setDeleted(null)}
            onConfirm={() => {
              // Closes without waiting for the deletion; deleted still holds this render's
              // automation, so its id stays readable.
              setDeleted(null);
              deleteAutomation(deleted.id);
            }}
          />
        )}
        {moved && (
          <Suspense>
            <ChangeFactoryModal automation={moved} onClose={() => setMoved(null)} />
          </Suspense>
        )}
      </>
    ),
  };
}
