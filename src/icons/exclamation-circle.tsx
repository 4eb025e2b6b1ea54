/*
 * Draws a circle around a bar and a dot; the caller's strokeWidth replaces 1.5.
 */
import { StrokedIcon, type IconProps } from "./base/icon.tsx";

export function SvgExclamationCircle(props: IconProps) {
  return (
    <StrokedIcon strokeWidth={1.5} {...props}>
      <circle cx="12" cy="12" r="9" />
      <path d="M12 7.75v4.75m0 3.6v.01" />
    </StrokedIcon>
  );
}
