import type { ReactNode } from "react";

/** Says why an entry can't be chosen. */
export function ArchivedConversationTooltip({
  children,
}: {
  isDisabled: boolean;
  placement?: "top" | "right" | "bottom" | "left";
  children: ReactNode;
}) {
  return children;
}
