import type { ReactNode } from "react";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { OverviewAside } from "./later-parts.ts";
import { useHasBeen } from "#/hooks/page/use-has-been.ts";

/** The chat, with the overview beside it when the user wants it and there is room for it. */
export function ConversationOverviewColumn({ children }: { children: ReactNode }) {
  const hasBeenShown = useHasBeen(useConversationStore((store) => store.isOverviewPanelShown));
  return (
    <div className="relative flex h-full min-h-0">
      <div className="min-w-0 flex-1">{children}</div>
      {hasBeenShown && <OverviewAside />}
    </div>
  );
}
