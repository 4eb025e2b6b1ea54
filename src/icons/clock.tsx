/*
 * Draws a ring and two hands; the caller has to size it.
 */
import { StrokedIcon, type IconProps } from "./base/icon.tsx";

export function SvgClock(props: IconProps) {
  return (
    <StrokedIcon {...props}>
      <circle cx="12" cy="12" r="9" />
      <path d="M12 7v5l3.2 1.9" />
    </StrokedIcon>
  );
}
