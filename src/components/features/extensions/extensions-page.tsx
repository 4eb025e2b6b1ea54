import type { ReactNode } from "react";
import { ExtensionsCompactNavigation, ExtensionsNavigation } from "./extensions-navigation.tsx";

/** The frame around every page of "Customize". */
export function ExtensionsPage({ testId, children }: { testId: string; children: ReactNode }) {
  return (
    <div data-testid={testId} className="flex h-full">
      <ExtensionsNavigation />
      <div className="min-w-0 flex-1 [scrollbar-gutter:stable] overflow-y-auto">
        <div className="mx-auto flex min-h-full w-full max-w-200 flex-col gap-6 px-4 py-6 md:px-6">
          <ExtensionsCompactNavigation />
          {children}
        </div>
      </div>
    </div>
  );
}
