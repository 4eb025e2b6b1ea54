/*
 * Fits the logos of several entries into a badge as large as a single one, by overlapping two or
 * by putting more into a small grid.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { cn } from "#/utils/cn.ts";
import { McpLogoBadge } from "./mcp-logo-badge.tsx";

/**
 * Four fill the grid of two columns; entries after the fourth are left out without a sign.
 */
const MAX_LOGOS = 4;

type McpLogoStackBadgeProps = {
  entries: readonly IntegrationCatalogEntry[];
  className?: string;
  testId?: string | undefined;
};

/** The logos of several services, in the room of one. */
export function McpLogoStackBadge({ entries, className, testId }: McpLogoStackBadgeProps) {
  // For an empty list, entries[0] is undefined and the plain badge shows its fallback.
  if (entries.length < 2) {
    return <McpLogoBadge entry={entries[0]} className={className} testId={testId} />;
  }
  const overlaps = entries.length === 2;
  return (
    <span
      aria-hidden
      data-testid={testId}
      data-layout={overlaps ? "overlap" : "quadrants"}
      className={cn(
        "border-border bg-surface-raised size-10 shrink-0 items-center justify-center rounded-lg border",
        overlaps ? "flex" : "grid grid-cols-[auto_auto] content-center gap-px",
        className,
      )}
    >
      {entries.slice(0, MAX_LOGOS).map((entry) => (
        <McpLogoBadge
          key={entry.id}
          entry={entry}
          size={overlaps ? "sm" : "xs"}
          className={overlaps ? "ring-surface-raised -me-1.5 ring-2 last:me-0" : undefined}
        />
      ))}
    </span>
  );
}
