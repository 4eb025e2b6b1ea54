/*
 * Draws three rings, a line between the left two, and a bent line with an arrowhead that rises
 * from the right one. The inner circles run against the outer ones, which cuts the holes without
 * an even-odd rule.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgMergePullRequests(props: IconProps) {
  return (
    <FilledIcon viewBox="0 0 20 21" {...props}>
      <path
        fill="currentColor"
        d="M1.2 4.1a2.8 2.8 0 1 1 5.6 0 2.8 2.8 0 1 1-5.6 0m1.8 0a1 1 0 1 0 2 0 1 1 0 1 0-2 0M1.2 16.9a2.8 2.8 0 1 1 5.6 0 2.8 2.8 0 1 1-5.6 0m1.8 0a1 1 0 1 0 2 0 1 1 0 1 0-2 0m10.2 0a2.8 2.8 0 1 1 5.6 0 2.8 2.8 0 1 1-5.6 0m1.8 0a1 1 0 1 0 2 0 1 1 0 1 0-2 0M7.93 4.5a.5.5 0 0 1 0-.8l2.67-2a.5.5 0 0 1 .8.4v4a.5.5 0 0 1-.8.4z"
      />
      <path
        stroke="currentColor"
        strokeWidth="2"
        strokeMiterlimit="10"
        d="M4 6v9m12 0V7.1a3 3 0 0 0-3-3h-2.5"
      />
    </FilledIcon>
  );
}
