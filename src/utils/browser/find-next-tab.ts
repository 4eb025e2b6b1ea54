type Place = { index: number; count: number; isRightToLeft: boolean };

/** Where a key leads from one of the tabs in a row; null for a key that leads nowhere. */
export function findNextTab(key: string, { index, count, isRightToLeft }: Place): number | null {
  const before = (index + count - 1) % count;
  const after = (index + 1) % count;
  switch (key) {
    case "ArrowLeft":
      return isRightToLeft ? after : before;
    case "ArrowRight":
      return isRightToLeft ? before : after;
    case "Home":
      return 0;
    case "End":
      return count - 1;
    default:
      return null;
  }
}
