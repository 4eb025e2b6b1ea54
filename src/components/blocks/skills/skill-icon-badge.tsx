/*
 * Draws one fixed glyph in a bordered square; the name reaches only the tooltip and the test id,
 * and screen readers pass over the whole badge.
 */
import { SvgSkills } from "#/icons/skills.tsx";
import { cn } from "#/utils/cn.ts";

/** Stands beside the name of a skill. */
export function SkillIconBadge({ name, className }: { name: string; className?: string }) {
  return (
    <span
      aria-hidden
      data-testid={`skill-icon-${name}`}
      title={name}
      className={cn(
        "border-border bg-tertiary text-contrast shadow-badge-inset inline-flex size-10 shrink-0 items-center justify-center rounded-lg border",
        className,
      )}
    >
      <SvgSkills className="size-5" />
    </span>
  );
}
