import type { ReactNode } from "react";
import { SvgExclamationCircle } from "#/icons/exclamation-circle.tsx";

/** Stands in place of the page: what is wrong, and below it what the user can do. */
export function BlockingMessage({ message, children }: { message: string; children: ReactNode }) {
  return (
    <main className="flex h-full flex-col items-center justify-center p-6">
      <div className="flex w-full max-w-sm flex-col items-center gap-4 text-center">
        <SvgExclamationCircle aria-hidden className="text-muted size-12" />
        <p role="alert" className="text-contrast text-balance">
          {message}
        </p>
        {children}
      </div>
    </main>
  );
}
