import { type ComponentProps, memo } from "react";
import { cn } from "#/utils/cn.ts";
import "./text-shimmer.css";

/** The distance from one gleam to the next, in percent of the gradient. */
const PERIOD = 8;

type TextShimmerProps = ComponentProps<"p"> & {
  as?: "p" | "span";
  /** Of one gleam's way to the next one's place, in seconds. */
  duration?: number;
  /** How wide a gleam is. */
  spread?: number;
};

/** For words that say that something is on its way. Those who want no motion get muted text. */
export const TextShimmer = memo(function TextShimmer({
  as: Element = "p",
  duration = 2,
  spread = 2,
  className,
  style,
  ...props
}: TextShimmerProps) {
  const center = PERIOD / 2;
  const reach = Math.min(center - 1, 1 + spread / 2);
  const gleam = {
    "--text-shimmer-start": `${center - reach}%`,
    "--text-shimmer-center": `${center}%`,
    "--text-shimmer-end": `${center + reach}%`,
    "--text-shimmer-period": `${PERIOD}%`,
    "--text-shimmer-duration": `${duration}s`,
  };
  return (
    <Element {...props} className={cn("text-shimmer", className)} style={{ ...gleam, ...style }} />
  );
});
