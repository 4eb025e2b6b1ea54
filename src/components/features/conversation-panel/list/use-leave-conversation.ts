import { useCallback } from "react";
import { useNavigation } from "#/context/navigation-context.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/** Leads away from a conversation that isn't there any more, if it is still open by then. */
export function useLeaveConversation(): (conversationId: string) => void {
  const { currentPath, getCurrentPath, navigate } = useNavigation();
  return useCallback(
    (conversationId) => {
      const [, area, openId] = (getCurrentPath?.() ?? currentPath).split("/");
      if (area === "conversations" && openId === encodePathSegment(conversationId)) {
        void navigate("/conversations");
      }
    },
    [currentPath, getCurrentPath, navigate],
  );
}
