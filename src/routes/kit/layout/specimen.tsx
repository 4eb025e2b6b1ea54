import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

/** One part in one state, with a caption that says which. */
export function Specimen({
  label,
  className,
  children,
}: {
  label: string;
  className?: string;
  children: ReactNode;
}) {
  return (
    <figure className={cn("flex min-w-0 flex-col items-start gap-2", className)}>
      {children}
      <figcaption className="text-muted text-xs">{label}</figcaption>
    </figure>
  );
}

/** Specimens that belong together, side by side where there is room. */
export function SpecimenGroup({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-4">
      <h3 className="text-text-secondary text-sm font-medium">{title}</h3>
      <div className="flex flex-wrap items-end gap-x-8 gap-y-6">{children}</div>
    </section>
  );
}
