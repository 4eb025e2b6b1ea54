/*
 * Draws the shared logo figure with two more diamond paths in a wide frame. Props are spread last,
 * so a caller's size replaces the default.
 */
import type { ComponentProps } from "react";
import { VelquinLogoFigure } from "./velquin-logo-figure.tsx";

/**
 * At 47 by 30 the scale is 30 / 100, so the drawing is 44.4 wide and centred.
 */
export function SvgVelquinLogo(props: ComponentProps<"svg">) {
  return (
    <svg viewBox="0 0 148 100" width="47" height="30" xmlns="http://www.w3.org/2000/svg" {...props}>
      <VelquinLogoFigure />
      <path
        fill="transparent"
        d="M48.5 42a1.5 1.5 0 0 1 2.2 0l6.8 7a1.5 1.5 0 0 1 0 2l-6.8 7a1.5 1.5 0 0 1-2.2 0l-6.8-7a1.5 1.5 0 0 1 0-2z"
      />
      <path
        fill="transparent"
        d="M97.3 42a1.5 1.5 0 0 1 2.2 0l6.8 7a1.5 1.5 0 0 1 0 2l-6.8 7a1.5 1.5 0 0 1-2.2 0l-6.8-7a1.5 1.5 0 0 1 0-2z"
      />
    </svg>
  );
}
