/*
 * Draws a square with cut corners around a prompt sign, as one even-odd path. Width and height are
 * handed on as undefined unless the caller gives them, because the props are spread last.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgTerminal(props: IconProps) {
  return (
    <FilledIcon viewBox="0 0 18 18" width={undefined} height={undefined} {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M4.25 1.35h9.5a.7.7 0 0 1 .46.19l2.25 2.25a.7.7 0 0 1 .19.46v9.5a.7.7 0 0 1-.19.46l-2.25 2.25a.7.7 0 0 1-.46.19h-9.5a.7.7 0 0 1-.46-.19l-2.25-2.25a.7.7 0 0 1-.19-.46v-9.5a.7.7 0 0 1 .19-.46l2.25-2.25a.7.7 0 0 1 .46-.19m.27 1.3L2.65 4.52v8.96l1.87 1.87h8.96l1.87-1.87V4.52l-1.87-1.87zm3.54 2.89 3 3a.65.65 0 0 1 0 .92l-3 3a.65.65 0 0 1-.92-.92L9.68 9 7.14 6.46a.65.65 0 0 1 .92-.92"
      />
    </FilledIcon>
  );
}
