import { sidebarRowClassName } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

const getStorageKey = (backendId: string) => `velquin-has-factories:${backendId}`;

export function rememberFactories(backendId: string, areOffered: boolean): void {
  writeBrowserStorage("localStorage", getStorageKey(backendId), areOffered ? "true" : null);
}

/** Keeps the place of their entry where there was one the last time, so that nothing moves later. */
export function FactoriesRoom() {
  const { backend } = useActiveBackend();
  const hadEntry = readBrowserStorage("localStorage", getStorageKey(backend.id)) !== null;
  return hadEntry ? <div className={sidebarRowClassName} /> : null;
}
