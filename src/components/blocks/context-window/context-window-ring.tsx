/*
 * Draws two equal circles, a full track and over it an arc whose length and colour both follow the
 * same clamped percentage.
 */
import { contextTone } from "#/utils/conversations/context-usage.ts";
import { CONTEXT_RING_COLORS } from "./context-tones.ts";

const SIZE = 16;
const CIRCLE = { cx: SIZE / 2, cy: SIZE / 2, r: 7, strokeWidth: 2, fill: "none" };
/**
 * The arc is one dash as long as the whole outline, about 43.98, pushed back by the unfilled
 * share: 75 percent gives an offset of about 11.
 */
const CIRCUMFERENCE = 2 * Math.PI * CIRCLE.r;

/** How full the context is, from the top and clockwise. */
export function ContextWindowRing({ percentage }: { percentage: number }) {
  // Above 100 the offset would turn negative, so the value is held between 0 and 100 first.
  const percent = Math.min(100, Math.max(0, percentage));
  return (
    <svg aria-hidden width={SIZE} height={SIZE} viewBox={`0 0 ${SIZE} ${SIZE}`}>
      <circle
        {...CIRCLE}
        className="stroke-context-window-track opacity-(--vq-context-window-track-weight)"
      />
      <circle
        {...CIRCLE}
        stroke={CONTEXT_RING_COLORS[contextTone(percent)]}
        strokeLinecap="round"
        strokeDasharray={CIRCUMFERENCE}
        strokeDashoffset={CIRCUMFERENCE * (1 - percent / 100)}
        transform={`rotate(-90 ${CIRCLE.cx} ${CIRCLE.cy})`}
        className="transition-context-ring duration-300 motion-reduce:transition-none"
      />
    </svg>
  );
}
