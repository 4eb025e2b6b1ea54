/*
 * Draws a track with a fill whose width comes through a CSS variable, as the class name itself
 * must be fixed. At 40 the fill takes 40% of the track; above 100 the track cuts it off.
 */
import type { CSSProperties } from "react";
import { contextTone } from "#/utils/conversations/context-usage.ts";
import { cn } from "#/utils/cn.ts";
import { contextBarClassNames } from "./context-tones.ts";

export function ContextWindowBar({ percent }: { percent: number }) {
  return (
    <span
      className="bg-contrast/10 block h-1.5 w-full overflow-hidden rounded-full"
      style={{ "--context-fill-width": `${percent}%` } as CSSProperties}
    >
      <span
        className={cn(
          "block h-full w-(--context-fill-width) rounded-full transition-[width] duration-300 motion-reduce:transition-none",
          contextBarClassNames[contextTone(percent)],
        )}
      />
    </span>
  );
}
