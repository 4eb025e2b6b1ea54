/*
 * Draws a wrench and a screwdriver crossed near the middle. The first two paths are the wrench,
 * its open jaw at the upper right and its handle; the other three are the screwdriver's tip, shaft
 * and grip. The grip has an inner contour that the even-odd rule leaves empty, while the shaft is
 * solid.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function SvgTools(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M17.17 3.9a3.15 3.15 0 1 0 2.93 2.93.95.95 0 0 1 1.9-.13A5.05 5.05 0 1 1 17.3 2a.95.95 0 0 1-.13 1.9"
      />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="m14.8 10.55-9.62 9.62a.95.95 0 0 1-1.35-1.35l9.62-9.61a.95.95 0 0 1 1.34 1.34"
      />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M3.56 5.28a.35.35 0 0 1-.02-.52l1.22-1.22a.35.35 0 0 1 .52.02L7.6 6.33a.35.35 0 0 1-.02.47l-.78.78a.35.35 0 0 1-.47.02z"
      />
      <path fill="currentColor" fillRule="evenodd" d="m7.53 6.29 6.93 6.93-1.24 1.24-6.93-6.93z" />
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M12.83 17.1a2.6 2.6 0 0 1 0-3.63l.64-.64a2.6 2.6 0 0 1 3.64 0l3.46 3.47a2.6 2.6 0 0 1 0 3.64l-.63.63a2.6 2.6 0 0 1-3.64 0zm1.24-1.23 3.46 3.47a.83.83 0 0 0 1.17 0l.64-.64a.83.83 0 0 0 0-1.17l-3.47-3.46a.83.83 0 0 0-1.16 0l-.64.63a.83.83 0 0 0 0 1.17"
      />
    </FilledIcon>
  );
}
