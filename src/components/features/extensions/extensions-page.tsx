import { Fragment, type ReactNode } from "react";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { cn } from "#/utils/cn.ts";
import { ExtensionsCompactNavigation, ExtensionsNavigation } from "./extensions-navigation.tsx";

/** The frame around every page of "Customize". */
export function ExtensionsPage({
  testId,
  isWide = false,
  children,
}: {
  testId: string;
  /** For a catalogue with its filters beside it. */
  isWide?: boolean | undefined;
  children: ReactNode;
}) {
  const scopeKey = getBackendScopeKey(useActiveBackend());
  return (
    <div data-testid={testId} className="flex h-full">
      <ExtensionsNavigation />
      <div className="min-w-0 flex-1 [scrollbar-gutter:stable] overflow-y-auto">
        <div
          className={cn(
            "mx-auto flex min-h-full w-full flex-col gap-6 px-4 py-6 md:px-6",
            isWide ? "max-w-280" : "max-w-200",
          )}
        >
          <ExtensionsCompactNavigation />
          {/* Nothing of one backend is shown for another, and its dialogs close. */}
          <Fragment key={scopeKey}>{children}</Fragment>
        </div>
      </div>
    </div>
  );
}
