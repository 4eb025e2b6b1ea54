const CHIP_GAP_PX = 4;
const OVERFLOW_CHIP_WIDTH_PX = 36;

/** How many chips, from the first one, fit on the line beside the chip that counts the others. */
export function fitVisibleChipCount(
  chipWidths: readonly number[],
  availableWidth: number,
  gap = CHIP_GAP_PX,
  overflowChipWidth = OVERFLOW_CHIP_WIDTH_PX,
): number {
  // Nothing is laid out yet.
  if (availableWidth <= 0) return chipWidths.length;
  let used = 0;
  for (const [index, width] of chipWidths.entries()) {
    const end = used + (index > 0 ? gap : 0) + width;
    const reserve = index < chipWidths.length - 1 ? gap + overflowChipWidth : 0;
    if (end + reserve > availableWidth) return index;
    used = end;
  }
  return chipWidths.length;
}
