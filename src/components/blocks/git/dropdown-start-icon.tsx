import type { ReactNode } from "react";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";

/** What a field holds, or that its options are still being read. */
export function DropdownStartIcon({ isBusy, icon }: { isBusy: boolean; icon: ReactNode }) {
  return (
    <span className="flex size-4 shrink-0 items-center justify-center">
      {isBusy ? <LoadingSpinner className="size-4" outerClassName="size-4" /> : icon}
    </span>
  );
}
