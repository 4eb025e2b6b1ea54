import { lazy, Suspense } from "react";

const AddBackendModal = lazy(async () => {
  const { AddBackendModal } = await import("#/components/blocks/backends/backend-form-modal.tsx");
  return { default: AddBackendModal };
});

const ManageBackendsModal = lazy(async () => {
  const { ManageBackendsModal } =
    await import("#/components/blocks/backends/manage-backends-modal.tsx");
  return { default: ManageBackendsModal };
});

/** The same dialog, which begins with the hosted agents. */
const ManagedAgentsModal = ({ onClose }: { onClose: () => void }) => (
  <ManageBackendsModal showsManagedAgents onClose={onClose} />
);

const MODALS = {
  add: AddBackendModal,
  manage: ManageBackendsModal,
  "managed-agents": ManagedAgentsModal,
};

export type BackendDialogName = keyof typeof MODALS;

type BackendDialogProps = { name: BackendDialogName | null; onClose: () => void };

/** What the menu of the backends opens. */
export function BackendDialog({ name, onClose }: BackendDialogProps) {
  if (!name) return null;
  const Modal = MODALS[name];
  return (
    <Suspense>
      <Modal onClose={onClose} />
    </Suspense>
  );
}
