/*
 * Draws one filled shape on the standard grid of 24 units, in the colour of the surrounding text.
 */
import { FilledIcon, type IconProps } from "./base/icon.tsx";

export function AzureDevOpsLogo(props: IconProps) {
  return (
    <FilledIcon {...props}>
      <path
        fill="currentColor"
        d="m1 9.2 2.1-2.8 7.6-3.1V1.1l6.6 4.8L3.7 8.6v7.6L1 15.4zM23 5v13.4l-5.3 4.4L9.2 20v2.8l-5.5-6.6 13.7 1.5V5.9z"
      />
    </FilledIcon>
  );
}
