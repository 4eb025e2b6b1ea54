/*
 * Shows the backend dialog that the shared store names, or nothing when the name is null, which
 * closing sets. The code of a dialog is loaded when it is first drawn.
 */
import { lazy, Suspense } from "react";
import { useBackendDialogStore } from "#/stores/backend-dialog-store.ts";

/**
 * `lazy` expects a module with a default export, so the named one is wrapped as such.
 */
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

/**
 * The keys are the names that the store can hold, so a new name needs an entry here.
 */
const MODALS = {
  add: AddBackendModal,
  manage: ManageBackendsModal,
  "managed-agents": ManagedAgentsModal,
};

/** What the menus of the sidebar open. */
export function BackendDialog() {
  const { name } = useBackendDialogStore();
  if (!name) return null;
  const Modal = MODALS[name];
  return (
    <Suspense>
      <Modal onClose={() => useBackendDialogStore.setState({ name: null })} />
    </Suspense>
  );
}
