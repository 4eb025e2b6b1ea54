import type { ReactNode } from "react";
import { cn } from "#/utils/utils.ts";

/** For a word that says that something is on its way. */
export const TextShimmer = ({
  children,
  className,
}: {
  children: ReactNode;
  className?: string;
}) => (
  <span className={cn("text-muted animate-pulse motion-reduce:animate-none", className)}>
    {children}
  </span>
);
