/*
 * Draws a tick on a grid of 15 units. Its colour comes from --vq-contrast, not from the
 * surrounding text.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgCheckmark(props: IconProps) {
  return (
    <FilledIcon viewBox="0 0 15 15" width={15} height={15} {...props}>
      <path
        fill="var(--vq-contrast)"
        d="m3.43 7.57 2.53 2.53 5.57-6.49a.75.75 0 0 1 1.14.98l-6.1 7.1a.75.75 0 0 1-1.1.04l-3.1-3.1a.75.75 0 0 1 1.06-1.06"
      />
    </FilledIcon>
  );
}
