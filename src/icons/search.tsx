/*
 * Draws a magnifying glass, a circle with a short slanted handle.
 */
import { StrokedIcon, type IconProps } from "./base/icon.tsx";

export function SvgSearch(props: IconProps) {
  return (
    <StrokedIcon {...props}>
      <circle cx="11" cy="11" r="7" />
      <path d="m20 20-4-4" />
    </StrokedIcon>
  );
}
