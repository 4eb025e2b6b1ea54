/*
 * Draws a speech bubble, open at its upper right, where an arrow points out.
 */
import { StrokedIcon, type IconProps } from "./base/icon.tsx";

export function SvgMessageSquareShare(props: IconProps) {
  return (
    <StrokedIcon {...props}>
      <path d="M20.5 12.5V15a2 2 0 0 1-2 2H8l-4.5 4V5.5a2 2 0 0 1 2-2H12" />
      <path d="M16 3.5h4.5V8m0-4.5L14 10" />
    </StrokedIcon>
  );
}
