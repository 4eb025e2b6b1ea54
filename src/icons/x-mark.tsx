/*
 * Draws a cross in strokes, from 6 to 18 both ways.
 */
import { StrokedIcon, type IconProps } from "./base/icon.tsx";

export function SvgXMark(props: IconProps) {
  return (
    <StrokedIcon {...props}>
      <path d="m6 6 12 12m0-12L6 18" />
    </StrokedIcon>
  );
}
