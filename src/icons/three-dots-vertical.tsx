/*
 * Draws three dots in a column, 7.5 units apart. The root svg sets fill, so the circles take their
 * colour from it and need none themselves.
 */
import type { ComponentProps } from "react";

export function SvgThreeDotsVertical(props: ComponentProps<"svg">) {
  return (
    <svg
      viewBox="0 0 24 24"
      width="24"
      height="24"
      xmlns="http://www.w3.org/2000/svg"
      fill="currentColor"
      {...props}
    >
      <circle cx="12" cy="4.5" r="2.25" />
      <circle cx="12" cy="12" r="2.25" />
      <circle cx="12" cy="19.5" r="2.25" />
    </svg>
  );
}
