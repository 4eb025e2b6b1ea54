/*
 * Draws three small rings, a line between the left two, and a bent line with an arrowhead that
 * rises from the right one. The coordinates belong to the 12 by 14 viewBox, so a caller that
 * replaces it crops or shifts the drawing.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgPullRequest(props: IconProps) {
  return (
    <FilledIcon viewBox="0 0 12 14" {...props}>
      <path
        fill="currentColor"
        d="M.5 2.75a1.75 1.75 0 1 1 3.5 0 1.75 1.75 0 1 1-3.5 0m1 0a.75.75 0 1 0 1.5 0 .75.75 0 1 0-1.5 0m-1 8.5a1.75 1.75 0 1 1 3.5 0 1.75 1.75 0 1 1-3.5 0m1 0a.75.75 0 1 0 1.5 0 .75.75 0 1 0-1.5 0m6.5 0a1.75 1.75 0 1 1 3.5 0 1.75 1.75 0 1 1-3.5 0m1 0a.75.75 0 1 0 1.5 0 .75.75 0 1 0-1.5 0M5.02 2.99a.3.3 0 0 1 0-.48l1.6-1.2a.3.3 0 0 1 .48.24v2.4a.3.3 0 0 1-.48.24z"
      />
      <path
        stroke="currentColor"
        strokeMiterlimit="10"
        d="M2.25 4v6m7.5 0V4.75a2 2 0 0 0-2-2H6.5"
      />
    </FilledIcon>
  );
}
