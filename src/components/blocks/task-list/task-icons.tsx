/*
 * Draws two status glyphs with the same size and stroke.
 */
import { StrokedIcon } from "#/icons/base/icon.tsx";

const LOOK = { width: 16, height: 16, strokeWidth: 1.75, "aria-hidden": true } as const;

export function TaskTodoIcon() {
  return (
    <StrokedIcon {...LOOK}>
      <circle cx={12} cy={12} r={9} />
    </StrokedIcon>
  );
}

/** A circle of which one half is still dotted. */
export function TaskInProgressIcon() {
  // The offset of -4.6 puts the first dot 4.6 units along, clear of the bottom end of the solid
  // half.
  return (
    <StrokedIcon {...LOOK}>
      <path d="M12 3a9 9 0 0 1 0 18" />
      <path d="M12 21a9 9 0 0 1 0-18" strokeDasharray="0.1 4.6" strokeDashoffset={-4.6} />
    </StrokedIcon>
  );
}
