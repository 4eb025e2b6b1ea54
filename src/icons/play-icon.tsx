/*
 * Draws a filled triangle that points right, its corners rounded by arcs of radius 1.6.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function PlayIcon(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        d="M6.5 6.34a1.6 1.6 0 0 1 2.43-1.36l9.32 5.65a1.6 1.6 0 0 1 0 2.74l-9.32 5.65a1.6 1.6 0 0 1-2.43-1.36z"
      />
    </FilledIcon>
  );
}
