/*
 * Draws an arrow that points down, from a filled shaft and a filled head. SvgPush is its mirror
 * image across y = 12, so change both together.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgPull(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M12.88 4v15.5a.88.88 0 0 1-1.76 0V4a.88.88 0 0 1 1.76 0"
      />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M6.12 12.38 12 18.26l5.88-5.88a.88.88 0 0 1 1.24 1.24l-6.5 6.5a.9.9 0 0 1-1.24 0l-6.5-6.5a.88.88 0 0 1 1.24-1.24"
      />
    </FilledIcon>
  );
}
