/*
 * Draws a slanted key from three filled paths: a ring at the lower left, a shaft running to the
 * upper right, and two teeth. The ring is hollow because the even-odd rule leaves out its inner
 * circle.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgKey(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M2.63 16.25a5.13 5.13 0 1 1 10.25 0 5.13 5.13 0 1 1-10.25 0m1.75 0a3.38 3.38 0 1 0 6.75 0 3.38 3.38 0 1 0-6.76 0"
      />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="m10.28 12.48 9.6-9.6a.88.88 0 0 1 1.24 1.24l-9.6 9.6a.88.88 0 0 1-1.24-1.24"
      />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="m18.02 5.98 2.7 2.7a.88.88 0 0 1-1.24 1.24l-2.7-2.7a.88.88 0 0 1 1.24-1.24m-3.5 3.5 2 2a.88.88 0 0 1-1.24 1.24l-2-2a.88.88 0 0 1 1.24-1.24"
      />
    </FilledIcon>
  );
}
