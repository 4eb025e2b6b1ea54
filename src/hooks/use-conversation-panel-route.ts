/*
 * Moves between the chat's address and the panel's as the screen width changes. On a narrow
 * screen, selecting a tab opens the panel's address; on a wide one, that address is left and the
 * panel is shown through the store instead. Without a conversation neither happens.
 */
import { useEffect } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { subscribeTabSelection } from "#/hooks/client-tools/tavrel-ui.ts";
import { useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/** Where the panel doesn't fit beside the chat, it has an address of its own. Tells whether it shows. */
export function useConversationPanelRoute(conversationId: string | null): boolean {
  const { currentPath, navigate } = useNavigation();
  const isNarrow = useBreakpoint();
  const isPanelRoute = currentPath.endsWith("/panel");
  const path = conversationId && `/conversations/${encodePathSegment(conversationId)}`;

  useEffect(() => {
    if (!path || !isNarrow || isPanelRoute) return;
    return subscribeTabSelection(() => void navigate(`${path}/panel`));
  }, [path, isNarrow, isPanelRoute, navigate]);

  useEffect(() => {
    if (!path || isNarrow || !isPanelRoute) return;
    const { setHasRightPanelToggled, setIsRightPanelShown } = useConversationStore.getState();
    setHasRightPanelToggled(true);
    setIsRightPanelShown(true);
    // Replaces the history entry, since going back to the panel's address on a wide screen would
    // only lead here again.
    void navigate(path, { replace: true });
  }, [path, isNarrow, isPanelRoute, navigate]);

  return isPanelRoute && isNarrow;
}
