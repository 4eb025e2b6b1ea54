/*
 * Draws the shared logo figure in a square: the view starts at -24, which leaves 24 units above
 * and below a height of 100.
 */
import type { ComponentProps } from "react";
import { VelquinLogoFigure } from "./velquin-logo-figure.tsx";

/** The logo centred in a square. */
export function SvgVelquinLogoWhite(props: ComponentProps<"svg">) {
  return (
    <svg
      viewBox="0 -24 148 148"
      width="1365"
      height="1365"
      xmlns="http://www.w3.org/2000/svg"
      {...props}
    >
      <VelquinLogoFigure />
    </svg>
  );
}
