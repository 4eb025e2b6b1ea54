/*
 * Draws a cross as one filled shape in the text's colour, from about 5 to 19 on the grid of 24.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgCloseSmall(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="m13.41 12 5.55 5.54a1 1 0 0 1-1.42 1.42L12 13.4l-5.54 5.55a1 1 0 0 1-1.42-1.42L10.6 12 5.04 6.46a1 1 0 0 1 1.42-1.42L12 10.6l5.54-5.55a1 1 0 0 1 1.42 1.42Z"
      />
    </FilledIcon>
  );
}
