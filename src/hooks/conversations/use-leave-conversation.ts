import { useCallback } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";

/** Leads away from the open conversation when that is one of those that aren't there any more. */
export function useLeaveConversation(): (isGone: (conversationId: string) => boolean) => void {
  const { currentPath, getCurrentPath, navigate } = useNavigation();
  return useCallback(
    (isGone) => {
      const [, area, openId] = (getCurrentPath?.() ?? currentPath).split("/");
      if (area !== "conversations" || !openId) return;
      if (isGone(decodeURIComponent(openId))) void navigate("/conversations");
    },
    [currentPath, getCurrentPath, navigate],
  );
}
