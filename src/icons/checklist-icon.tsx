/*
 * Draws a tick, two rings and three lines as strokes on a grid of 109 units, which is also its
 * size unless the caller gives another.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function ChecklistIcon(props: IconProps) {
  return (
    <FilledIcon viewBox="0 0 109 109" width={109} height={109} {...props}>
      <path
        stroke="currentColor"
        strokeWidth={8}
        strokeLinecap="round"
        strokeLinejoin="round"
        d="m11 23 8 8 15-16M50 23h49M50 55h49M50 87h49M14 55a8 8 0 1 0 16 0 8 8 0 1 0-16 0M14 87a8 8 0 1 0 16 0 8 8 0 1 0-16 0"
      />
    </FilledIcon>
  );
}
