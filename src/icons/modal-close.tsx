/*
 * Draws a cross on a 16-unit grid. It sets no width or height, so its size is left to the caller.
 */
import type { ComponentProps } from "react";

export function SvgModalClose(props: ComponentProps<"svg">) {
  return (
    <svg
      viewBox="0 0 16 16"
      xmlns="http://www.w3.org/2000/svg"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      {...props}
    >
      <path d="m12 4-8 8m0-8 8 8" />
    </svg>
  );
}
