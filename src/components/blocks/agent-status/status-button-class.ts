/**
 * Tailwind classes for a round button that dims when disabled.
 */
export const statusButtonClassName =
  "border-border hover:bg-interactive-hover flex size-8 shrink-0 cursor-pointer items-center justify-center rounded-full border disabled:cursor-not-allowed disabled:opacity-50";
