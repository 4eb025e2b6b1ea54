/*
 * Draws a padlock from two filled paths, a rounded body and the shackle above it. The body has an
 * outer and an inner contour, and the even-odd rule keeps its inside empty.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgLock(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M3.63 13a3.13 3.13 0 0 1 3.12-3.12h10.5A3.13 3.13 0 0 1 20.38 13v5.75a3.13 3.13 0 0 1-3.13 3.13H6.75a3.13 3.13 0 0 1-3.12-3.13zm1.75 0v5.75a1.4 1.4 0 0 0 1.37 1.38h10.5a1.4 1.4 0 0 0 1.38-1.38V13a1.4 1.4 0 0 0-1.38-1.37H6.75A1.4 1.4 0 0 0 5.38 13"
      />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M7.13 10.75V7a4.88 4.88 0 0 1 9.75 0v3.75h-1.75V7a3.13 3.13 0 0 0-6.26 0v3.75z"
      />
    </FilledIcon>
  );
}
