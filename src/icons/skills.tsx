/*
 * Draws a hexagon crossed by two V-shaped lines, like a stack of layers, in thin strokes on its
 * own viewBox.
 */
import { StrokedIcon, type IconProps } from "./base/icon.tsx";

export function SvgSkills(props: IconProps) {
  return (
    <StrokedIcon viewBox="0 0 19.13 24.62" strokeWidth={1} {...props}>
      <path d="m9.57 1.5 8.06 4.4v12.8l-8.06 4.42L1.5 18.7V5.9z" />
      <path d="m1.5 5.9 8.07 4.4 8.06-4.4M1.5 12.3l8.07 4.4 8.06-4.4" />
    </StrokedIcon>
  );
}
