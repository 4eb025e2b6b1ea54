/*
 * Draws a cloud with an arrow pointing up into it, on a grid that is wider than it is high.
 */
import { type IconProps, StrokedIcon } from "./base/icon.tsx";

export function SvgCondenser(props: IconProps) {
  return (
    <StrokedIcon viewBox="0 0 22.3 18.66" {...props}>
      <path d="M7.15 15.66H6a5 5 0 0 1-.85-9.93 6.5 6.5 0 0 1 12.3 1.55 4.25 4.25 0 0 1-.6 8.38h-1.7" />
      <path d="M11.15 17.66v-7m-3 3 3-3 3 3" />
    </StrokedIcon>
  );
}
