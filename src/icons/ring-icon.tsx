/*
 * Draws a ring with a cross inside, in one path. The inner circle runs against the outer one,
 * which makes the hole the cross stands in.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function RingIcon(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        d="M2.13 12a9.88 9.88 0 1 1 19.75 0 9.88 9.88 0 1 1-19.75 0m1.75 0a8.13 8.13 0 1 0 16.25 0 8.13 8.13 0 1 0-16.25 0m9.36 0 2.38 2.38a.88.88 0 0 1-1.24 1.24L12 13.24l-2.38 2.38a.88.88 0 0 1-1.24-1.24L10.76 12 8.38 9.62a.88.88 0 0 1 1.24-1.24L12 10.76l2.38-2.38a.88.88 0 0 1 1.24 1.24Z"
      />
    </FilledIcon>
  );
}
