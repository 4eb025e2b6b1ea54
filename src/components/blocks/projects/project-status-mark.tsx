import { cn } from "#/utils/cn.ts";
import type { ProjectConversationGroup } from "#/utils/projects/project-conversation-groups.ts";

/** How much of the circle is filled, and in which colour. */
const MARKS: Record<ProjectConversationGroup, { className: string; filled?: string }> = {
  needs_you: { className: "text-warning", filled: "M8 1.5a6.5 6.5 0 0 0 0 13z" },
  working: { className: "text-success", filled: "M8 8V1.5A6.5 6.5 0 1 1 1.5 8z" },
  idle: { className: "text-foreground" },
  resolved: { className: "text-muted", filled: "M8 1.5a6.5 6.5 0 0 0 0 13 6.5 6.5 0 0 0 0-13z" },
};

type ProjectStatusMarkProps = { group: ProjectConversationGroup; className?: string };

/** Whose turn it is in a conversation. Who shows it says the same in words. */
export function ProjectStatusMark({ group, className }: ProjectStatusMarkProps) {
  const { filled, className: colorClassName } = MARKS[group];
  return (
    <svg
      viewBox="0 0 16 16"
      data-mark={group}
      className={cn("size-4 shrink-0", colorClassName, className)}
      aria-hidden
    >
      <circle cx="8" cy="8" r="6.5" fill="none" stroke="currentColor" strokeWidth="1.5" />
      {filled && <path d={filled} fill="currentColor" />}
    </svg>
  );
}
