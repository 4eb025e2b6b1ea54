import { createContext, type ReactNode, useMemo } from "react";

export const MinimalComposerContext = createContext({ enabled: false, minimal: false });

/** `enabled` where an automation is set up. `minimal` leaves the composer nothing but its text and the button that sends it. */
export function MinimalComposerProvider({
  enabled,
  minimal = false,
  children,
}: {
  enabled: boolean;
  minimal?: boolean;
  children: ReactNode;
}) {
  const value = useMemo(() => ({ enabled, minimal }), [enabled, minimal]);
  return <MinimalComposerContext value={value}>{children}</MinimalComposerContext>;
}
