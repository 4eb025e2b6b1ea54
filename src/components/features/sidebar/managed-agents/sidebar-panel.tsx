import { type ReactNode, useState } from "react";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { BackendDialog } from "../backend-dialog.tsx";

const DravSessionPanel = createLaterComponent(
  async () => (await import("./drav-session-panel.tsx")).DravSessionPanel,
);

/** The list of conversations, or what takes its place while the user works with a hosted agent. */
export function SidebarPanel({ children }: { children: ReactNode }) {
  const { backend } = useActiveBackend();
  // Here, since the panel goes when the user disconnects its session in that dialog.
  const [isManaging, setIsManaging] = useState(false);
  return (
    <>
      {backend.dravSessionId && getDravBridge() ? (
        <DravSessionPanel backend={backend} onManage={() => setIsManaging(true)} />
      ) : (
        children
      )}
      <BackendDialog
        name={isManaging ? "managed-agents" : null}
        onClose={() => setIsManaging(false)}
      />
    </>
  );
}
