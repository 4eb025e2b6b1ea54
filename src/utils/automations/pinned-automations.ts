/** As they were stored, by whatever version. */
export function normalizePinnedAutomationIds(value: unknown): string[] {
  const ids: unknown[] = Array.isArray(value) ? value : [];
  return [...new Set(ids.filter((id) => typeof id === "string" && id !== ""))] as string[];
}

export type DropPosition = "before" | "after";

export function movePinnedAutomation(
  ids: readonly string[],
  movedId: string,
  targetId: string,
  position: DropPosition,
): string[] {
  if (movedId === targetId || !ids.includes(movedId) || !ids.includes(targetId)) return [...ids];
  return ids
    .filter((id) => id !== movedId)
    .flatMap((id) => {
      if (id !== targetId) return id;
      return position === "before" ? [movedId, id] : [id, movedId];
    });
}

const EDGE = 0.3;

/** Where a card goes that is dropped on another; both distances from 0 to 1. */
export function getDropPosition(x: number, y: number): DropPosition {
  const isAtSide = x < EDGE || x > 1 - EDGE;
  return (isAtSide ? x : y) < 0.5 ? "before" : "after";
}
