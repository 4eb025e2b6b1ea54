/** Widths are measured in fractions of a pixel, and their sum may miss by a little. */
const TOLERANCE_PX = 0.5;

type MeasuredTab<Tab> = { tab: Tab; width: number };

/**
 * The tabs that fit into the room, in order and from the first one. The selected tab takes the last
 * place when it would be left out.
 */
export function fitTabs<Tab extends string>(
  tabs: readonly MeasuredTab<Tab>[],
  { selected, room, gap }: { selected: string; room: number; gap: number },
): Tab[] {
  const selectedIndex = tabs.findIndex(({ tab }) => tab === selected);
  for (let count = tabs.length; count > 0; count -= 1) {
    const fitting = tabs.filter((_, index) =>
      selectedIndex < count ? index < count : index < count - 1 || index === selectedIndex,
    );
    const width = fitting.reduce((sum, tab) => sum + tab.width + gap, 0);
    if (width <= room + TOLERANCE_PX) return fitting.map(({ tab }) => tab);
  }
  return [];
}
