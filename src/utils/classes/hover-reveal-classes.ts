import { cn } from "#/utils/cn.ts";

/*
 * Actions that lie over a row appear while its "group" is hovered or holds the focus, but only for
 * people with a mouse: fingers can't hover, so for them the actions are always there. `forceVisible`
 * keeps the revealed state, for example while an action's menu is open.
 *
 * Each class stands here in one piece because the stylesheet holds only classes it finds written out.
 */

const FINE_HOVER_ACTION_CLASSES = [
  "[@media(hover:hover)_and_(pointer:fine)]:pointer-events-none",
  "[@media(hover:hover)_and_(pointer:fine)]:invisible",
  "[@media(hover:hover)_and_(pointer:fine)]:opacity-0",
  "[@media(hover:hover)_and_(pointer:fine)]:group-hover:pointer-events-auto",
  "[@media(hover:hover)_and_(pointer:fine)]:group-hover:visible",
  "[@media(hover:hover)_and_(pointer:fine)]:group-hover:opacity-100",
  "[@media(hover:hover)_and_(pointer:fine)]:group-focus-within:pointer-events-auto",
  "[@media(hover:hover)_and_(pointer:fine)]:group-focus-within:visible",
  "[@media(hover:hover)_and_(pointer:fine)]:group-focus-within:opacity-100",
];

/** For the actions themselves. */
export function hoverRevealActionClassName(forceVisible = false): string {
  return cn("pointer-events-auto visible opacity-100", !forceVisible && FINE_HOVER_ACTION_CLASSES);
}

/** For what the actions cover, which keeps its place. */
export function hoverFadeOutClassName(isRevealed = false): string {
  return cn(
    "opacity-0",
    !isRevealed && [
      "[@media(hover:hover)_and_(pointer:fine)]:opacity-100",
      "[@media(hover:hover)_and_(pointer:fine)]:group-hover:opacity-0",
      "[@media(hover:hover)_and_(pointer:fine)]:group-focus-within:opacity-0",
    ],
  );
}

/** For what gives its place to the actions. */
export function hoverSwapHiddenClassName(isRevealed = false): string {
  return cn(
    "hidden",
    !isRevealed && [
      "[@media(hover:hover)_and_(pointer:fine)]:flex",
      "[@media(hover:hover)_and_(pointer:fine)]:group-hover:hidden",
      "[@media(hover:hover)_and_(pointer:fine)]:group-focus-within:hidden",
    ],
  );
}

/** For the slot that must be wide enough for the actions. */
export function hoverRevealWidthClassName(isRevealed = false): string {
  return cn(
    "min-w-15",
    !isRevealed && [
      "[@media(hover:hover)_and_(pointer:fine)]:min-w-0",
      "[@media(hover:hover)_and_(pointer:fine)]:group-hover:min-w-15",
      "[@media(hover:hover)_and_(pointer:fine)]:group-focus-within:min-w-15",
    ],
  );
}
