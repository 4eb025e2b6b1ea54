import { useCallback, useState } from "react";
import { toggleSetMember } from "#/utils/data/toggle-set-member.ts";

/** Whose children are shown. Those above the open conversation are, until the user closes them. */
export function useExpandedThreads(ancestorIds: readonly string[]) {
  const [expandedIds, setExpandedIds] = useState<ReadonlySet<string>>(new Set());
  const [revealed, setRevealed] = useState("");
  const toReveal = ancestorIds.join(" ");
  if (revealed !== toReveal) {
    setRevealed(toReveal);
    setExpandedIds((ids) => new Set([...ids, ...ancestorIds]));
  }
  const toggleExpanded = useCallback(
    (conversationId: string) => setExpandedIds((ids) => toggleSetMember(ids, conversationId)),
    [],
  );
  return { expandedIds, toggleExpanded };
}
