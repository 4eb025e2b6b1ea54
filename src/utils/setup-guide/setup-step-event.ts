const SUPER_ADMIN_SETUP_STEP_EVENT = "vq-super-admin-setup-step";

/** For whoever has just done what a step of the setup guide asks for. */
export function notifySuperAdminSetupStep(id: string): void {
  window.dispatchEvent(new CustomEvent(SUPER_ADMIN_SETUP_STEP_EVENT, { detail: { id } }));
}

/** Returns the function that ends it. */
export function subscribeSuperAdminSetupStep(listener: (id: string) => void): () => void {
  const handle = (event: Event) => {
    const { id } = Object((event as CustomEvent<unknown>).detail) as { id?: unknown };
    if (typeof id === "string") listener(id);
  };
  window.addEventListener(SUPER_ADMIN_SETUP_STEP_EVENT, handle);
  return () => window.removeEventListener(SUPER_ADMIN_SETUP_STEP_EVENT, handle);
}
