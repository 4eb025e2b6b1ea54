import { create } from "zustand";

/** "managed-agents" is the list of backends, opened at the hosted agents. */
export type BackendDialogName = "add" | "manage" | "managed-agents";

/** The dialog about backends that lies over the page. It outlives the menu and the sidebar that opened it. */
export const useBackendDialogStore = create<{ name: BackendDialogName | null }>()(() => ({
  name: null,
}));

export const openBackendDialog = (name: BackendDialogName) =>
  useBackendDialogStore.setState({ name });
