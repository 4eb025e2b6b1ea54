/*
 * Draws a cross on a grid of 25 by 24. The width is set to match; the height of 24 comes from
 * FilledIcon.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgClose(props: IconProps) {
  return (
    <FilledIcon viewBox="0 0 25 24" width={25} {...props}>
      <path
        fill="currentColor"
        d="m13.56 12 5.22 5.22a.75.75 0 0 1-1.06 1.06l-5.22-5.22-5.22 5.22a.75.75 0 0 1-1.06-1.06L11.44 12 6.22 6.78a.75.75 0 0 1 1.06-1.06l5.22 5.22 5.22-5.22a.75.75 0 0 1 1.06 1.06Z"
      />
    </FilledIcon>
  );
}
