/*
 * Draws a gauge: an arc open at the bottom, a hub and a slanted needle. The height of 25 goes with
 * the 25-unit viewBox.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgTestCoverage(props: IconProps) {
  return (
    <FilledIcon viewBox="0 0 24 25" height={25} {...props}>
      <path
        fill="currentColor"
        d="M4.56 20.4a10.18 10.18 0 1 1 14.88 0 .88.88 0 0 1-1.28-1.2 8.43 8.43 0 1 0-12.32 0 .88.88 0 0 1-1.28 1.2m6.8-7.49 4.2-4.6a.88.88 0 0 1 1.29 1.18l-4.2 4.6a.88.88 0 0 1-1.3-1.18m-1.26.59a1.9 1.9 0 1 1 3.8 0 1.9 1.9 0 1 1-3.8 0"
      />
    </FilledIcon>
  );
}
