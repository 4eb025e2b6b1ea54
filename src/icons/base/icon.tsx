import type { ComponentProps } from "react";

export type IconProps = ComponentProps<"svg">;

/** The root of an icon whose shapes are filled. What the caller gives wins, except for the drawing. */
export function FilledIcon(props: IconProps) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={24}
      height={24}
      xmlns="http://www.w3.org/2000/svg"
      fill="none"
      {...props}
    />
  );
}

/** The root of an icon of lines. It has no size of its own. */
export function StrokedIcon(props: IconProps) {
  return (
    <svg
      viewBox="0 0 24 24"
      xmlns="http://www.w3.org/2000/svg"
      fill="none"
      stroke="currentColor"
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
      {...props}
    />
  );
}
