/*
 * Gives a group of usage figures its bordered frame and even vertical spacing.
 */
import type { ReactNode } from "react";

export function UsageCard({ children }: { children: ReactNode }) {
  return (
    <section className="border-border-subtle bg-surface flex flex-col gap-3 rounded-lg border p-4">
      {children}
    </section>
  );
}
