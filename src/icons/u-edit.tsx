/*
 * Draws the outline of a slanted pencil with its point at the lower left, and a line across it
 * near the blunt end, where the body meets the top.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgUEdit(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        d="M4.5 21.11a1.38 1.38 0 0 1-1.6-1.61l.8-4.02a1.7 1.7 0 0 1 .46-.86l10.4-10.4a2.5 2.5 0 0 1 3.5 0l1.74 1.74a2.5 2.5 0 0 1 0 3.5L9.4 19.86a1.7 1.7 0 0 1-.86.46zm-.34-1.71 4.03-.81a.1.1 0 0 0-.04.02l10.4-10.4a.73.73 0 0 0 0-1.02l-1.74-1.74a.73.73 0 0 0-1.02 0l-10.4 10.4a.1.1 0 0 0 .02-.04l-.8 4.03a.38.38 0 0 0-.45-.45m9.86-13.42 4 4a.88.88 0 0 1-1.24 1.24l-4-4a.88.88 0 0 1 1.24-1.24"
      />
    </FilledIcon>
  );
}
