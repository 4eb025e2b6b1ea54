import { type ReactNode, useId } from "react";

type ProjectSectionProps = {
  title: string;
  /** How many things it lists. */
  count?: number;
  /** Stands at the end of the heading's line. */
  action?: ReactNode;
  children: ReactNode;
};

export function ProjectSection({ title, count, action, children }: ProjectSectionProps) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="flex min-w-0 flex-col gap-3">
      <div className="flex min-h-9 flex-wrap items-center justify-between gap-2">
        <h2 id={titleId} className="text-contrast text-base font-medium">
          {title}
          {count !== undefined && <span className="text-muted font-normal"> · {count}</span>}
        </h2>
        {action}
      </div>
      {children}
    </section>
  );
}

/** Says that a list is empty, or on its way. */
export function ProjectNotice({ children }: { children: ReactNode }) {
  return (
    <p
      role="status"
      className="border-border-subtle text-muted rounded-xl border border-dashed px-4 py-6 text-center text-sm text-balance"
    >
      {children}
    </p>
  );
}
