/*
 * Draws a thick plus on a 25-unit grid, its arms meeting at (12.5, 12.5) and ending in round caps.
 */
import type { ComponentProps } from "react";

export function SvgUPlus(props: ComponentProps<"svg">) {
  return (
    <svg
      viewBox="0 0 25 25"
      width="25"
      height="25"
      xmlns="http://www.w3.org/2000/svg"
      fill="none"
      stroke="currentColor"
      strokeWidth="3.26"
      strokeLinecap="round"
      {...props}
    >
      <path d="M12.5 3v19M3 12.5h19" />
    </svg>
  );
}
