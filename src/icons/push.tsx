/*
 * Draws an arrow that points up. It is SvgPull mirrored across y = 12: the shaft from 4 to 19.5
 * there runs from 4.5 to 20 here.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgPush(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M12.88 4.5V20a.88.88 0 0 1-1.76 0V4.5a.88.88 0 0 1 1.76 0"
      />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="m4.88 10.38 6.5-6.5a.9.9 0 0 1 1.24 0l6.5 6.5a.88.88 0 0 1-1.24 1.24L12 5.74l-5.88 5.88a.88.88 0 0 1-1.24-1.24"
      />
    </FilledIcon>
  );
}
