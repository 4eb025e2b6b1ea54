/*
 * Draws two rings at the top and one below, joined by a fork. A ring is a circle of radius 3 with
 * one of 1.25 cut out, which leaves a band 1.75 wide, as thick as the fork.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function GitRepoIcon(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M6 2a3 3 0 1 1 0 6 3 3 0 0 1 0-6m0 1.75a1.25 1.25 0 1 0 0 2.5 1.25 1.25 0 0 0 0-2.5M18 2a3 3 0 1 1 0 6 3 3 0 0 1 0-6m0 1.75a1.25 1.25 0 1 0 0 2.5 1.25 1.25 0 0 0 0-2.5M12 16a3 3 0 1 1 0 6 3 3 0 0 1 0-6m0 1.75a1.25 1.25 0 1 0 0 2.5 1.25 1.25 0 0 0 0-2.5"
      />
      <path
        fill="currentColor"
        d="M5.13 7.9h1.75v1.6a1.63 1.63 0 0 0 1.62 1.63h7a1.63 1.63 0 0 0 1.63-1.63V7.9h1.75v1.6a3.38 3.38 0 0 1-3.38 3.38h-2.62v3.22h-1.75v-3.22H8.5A3.38 3.38 0 0 1 5.13 9.5z"
      />
    </FilledIcon>
  );
}
