/*
 * Draws a fish hook in strokes: a ring, a shank, a bend and a barb.
 */
import { StrokedIcon, type IconProps } from "./base/icon.tsx";

export function SvgHooks(props: IconProps) {
  return (
    <StrokedIcon {...props}>
      <circle cx="15.5" cy="4.75" r="1.75" />
      <path d="M15.5 6.5v9a5.25 5.25 0 0 1-10.5 0V11l3.75 3.75" />
    </StrokedIcon>
  );
}
