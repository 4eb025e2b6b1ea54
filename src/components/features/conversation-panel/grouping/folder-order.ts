/** The folders that the user has put in order, then all others. */
export function applyGroupFolderOrder<Folder extends { id: string }>(
  folders: readonly Folder[],
  order: readonly string[],
): Folder[] {
  const ranks = new Map(order.map((id, rank) => [id, rank]));
  const getRank = ({ id }: Folder) => ranks.get(id) ?? order.length;
  return folders.toSorted((a, b) => getRank(a) - getRank(b));
}

export type DropPosition = "before" | "after";

/** The new order, in which folders that aren't shown at the moment keep their place for later. */
export function moveGroupFolder(
  order: readonly string[],
  shownIds: readonly string[],
  draggedId: string,
  targetId: string,
  position: DropPosition = "after",
): readonly string[] {
  const isShown = new Set(shownIds);
  if (draggedId === targetId || !isShown.has(draggedId) || !isShown.has(targetId)) return order;
  const sequence = applyGroupFolderOrder(
    shownIds.map((id) => ({ id })),
    order,
  )
    .map(({ id }) => id)
    .filter((id) => id !== draggedId);
  const index = sequence.indexOf(targetId) + (position === "after" ? 1 : 0);
  return [...order.filter((id) => !isShown.has(id)), ...sequence.toSpliced(index, 0, draggedId)];
}
