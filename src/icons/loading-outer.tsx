/*
 * Draws three quarters of a circle, open at the lower right. Radius 30 plus half the stroke, 3,
 * just fills the 66-unit box.
 */
import type { ComponentProps } from "react";

export function SvgLoadingOuter(props: ComponentProps<"svg">) {
  return (
    <svg
      viewBox="0 0 66 66"
      xmlns="http://www.w3.org/2000/svg"
      fill="none"
      stroke="currentColor"
      strokeWidth="6"
      strokeLinecap="round"
      {...props}
    >
      <path d="M63 33a30 30 0 1 0-30 30" />
    </svg>
  );
}
