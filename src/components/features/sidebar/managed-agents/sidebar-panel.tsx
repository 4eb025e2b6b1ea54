import type { ReactNode } from "react";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

const DravSessionPanel = createLaterComponent(
  async () => (await import("./drav-session-panel.tsx")).DravSessionPanel,
);

/** The list of conversations, or what takes its place while the user works with a hosted agent. */
export function SidebarPanel({ children }: { children: ReactNode }) {
  const { backend } = useActiveBackend();
  return backend.dravSessionId && getDravBridge() ? (
    <DravSessionPanel backend={backend} />
  ) : (
    children
  );
}
