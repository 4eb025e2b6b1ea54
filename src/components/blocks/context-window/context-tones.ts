/*
 * Gives each tone its look as a ring colour, a text class and a bar class; being Records, all
 * three must get an entry when a tone is added to the type.
 */
import type { ContextTone } from "#/utils/conversations/context-usage.ts";

/** How a full context warns, wherever it is shown. */
export const CONTEXT_RING_COLORS: Record<ContextTone, string> = {
  neutral: "var(--vq-context-window-foreground)",
  warning: "#f59e0b",
  danger: "#ef4444",
};

export const contextTextClassNames: Record<ContextTone, string> = {
  neutral: "text-muted",
  warning: "text-warning",
  danger: "text-feedback-error",
};

export const contextBarClassNames: Record<ContextTone, string> = {
  neutral: "bg-foreground",
  warning: "bg-warning",
  danger: "bg-feedback-error",
};
