/*
 * Draws a sheet with a folded top right corner from two filled paths. The first path holds an
 * outer and an inner contour, and the even-odd rule fills the band between them, leaving the
 * middle empty.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgFile(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M4.13 5A2.9 2.9 0 0 1 7 2.13h6.25a1.5 1.5 0 0 1 1.04.43l5.15 5.15a1.5 1.5 0 0 1 .43 1.04V19A2.9 2.9 0 0 1 17 21.88H7A2.9 2.9 0 0 1 4.13 19zm1.75 0v14A1.13 1.13 0 0 0 7 20.13h10A1.13 1.13 0 0 0 18.13 19V8.75a.3.3 0 0 0 .08.2l-5.15-5.16a.3.3 0 0 0 .2.08H7A1.13 1.13 0 0 0 5.88 5"
      />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M14.13 3.6v3.95a.33.33 0 0 0 .32.33h3.95a.88.88 0 0 1 0 1.75h-3.95a2.1 2.1 0 0 1-2.07-2.08V3.6a.88.88 0 0 1 1.74 0"
      />
    </FilledIcon>
  );
}
