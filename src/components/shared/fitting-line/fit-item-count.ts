/** How many items, from the first one, fit on the line beside the button that counts the others. */
export function fitItemCount(
  widths: readonly number[],
  availableWidth: number,
  { gap, buttonWidth }: { gap: number; buttonWidth: number },
): number {
  // Nothing is laid out yet.
  if (availableWidth <= 0) return widths.length;
  let used = 0;
  for (const [index, width] of widths.entries()) {
    const end = used + (index > 0 ? gap : 0) + width;
    const reserve = index < widths.length - 1 ? gap + buttonWidth : 0;
    if (end + reserve > availableWidth) return index;
    used = end;
  }
  return widths.length;
}
