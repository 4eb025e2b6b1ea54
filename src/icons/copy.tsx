/*
 * Draws two overlapping squares with round corners, the one behind left open where the other
 * covers it. The outlines are themselves filled shapes, so their thickness lies in the path and
 * not in a stroke width.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgCopy(props: IconProps) {
  return (
    <FilledIcon viewBox="0 0 15 15" width={15} height={15} {...props}>
      <path
        fill="currentColor"
        d="M4.83 6.9A2.1 2.1 0 0 1 6.9 4.82h4.5a2.1 2.1 0 0 1 2.07 2.08v4.5a2.1 2.1 0 0 1-2.07 2.07H6.9a2.1 2.1 0 0 1-2.08-2.07zm1.14 0v4.5a.93.93 0 0 0 .93.92h4.5a.93.93 0 0 0 .92-.92V6.9a.93.93 0 0 0-.92-.93H6.9a.93.93 0 0 0-.93.93M3.4 10.18A1.9 1.9 0 0 1 1.53 8.3V3.6A2.1 2.1 0 0 1 3.6 1.52h4.7a1.9 1.9 0 0 1 1.88 1.88.57.57 0 0 1-1.15 0 .73.73 0 0 0-.73-.73H3.6a.93.93 0 0 0-.93.93v4.7a.73.73 0 0 0 .73.72.57.57 0 0 1 0 1.16"
      />
    </FilledIcon>
  );
}
