/*
 * Draws a ring with a tick inside, in one path. The inner circle runs against the outer one and so
 * leaves the middle open.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgUCheckCircle(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        d="M2.13 12a9.88 9.88 0 1 1 19.75 0 9.88 9.88 0 1 1-19.75 0m1.75 0a8.13 8.13 0 1 0 16.25 0 8.13 8.13 0 1 0-16.25 0m4.94-.32 2.04 2.05 4.39-4.91a.88.88 0 0 1 1.3 1.16l-5 5.6a.9.9 0 0 1-1.27.04l-2.7-2.7a.88.88 0 0 1 1.24-1.24"
      />
    </FilledIcon>
  );
}
