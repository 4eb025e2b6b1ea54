import type { ReactNode } from "react";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";

/** Appears late: most answers come within a few frames, and a spinner would only flash. */
export function BootstrapLoading({ children }: { children?: ReactNode }) {
  return (
    <main className="flex h-full items-center justify-center">
      <div className="bg-surface flex flex-col items-center gap-4 rounded-2xl p-8 transition-opacity delay-300 starting:opacity-0">
        <LoadingSpinner size="large" />
        {children}
      </div>
    </main>
  );
}
