/*
 * Draws one pair of shapes four times, turned by a quarter around the centre (12, 12), so an edit
 * to the path changes the four arms alike.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SlackLogo(props: IconProps) {
  return (
    <FilledIcon {...props}>
      {[0, 90, 180, 270].map((angle) => (
        <path
          key={angle}
          fill="currentColor"
          transform={`rotate(${angle} 12 12)`}
          d="M8.8 5a2.5 2.5 0 1 1 2.5-2.5V5zM2.5 6.3h6.3a2.5 2.5 0 0 1 0 5H2.5a2.5 2.5 0 0 1 0-5"
        />
      ))}
    </FilledIcon>
  );
}
