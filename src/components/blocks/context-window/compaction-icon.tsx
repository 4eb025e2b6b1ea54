/*
 * Swaps the fold icon for a spinner of the same size, so that a label beside it doesn't move.
 */
import { FoldVertical } from "lucide-react";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";

/** Of the buttons that compact the context. */
export function CompactionIcon({ isCompacting }: { isCompacting: boolean }) {
  return isCompacting ? (
    <LoadingSpinner size="small" className="size-4" outerClassName="size-4" />
  ) : (
    <FoldVertical className="size-4 shrink-0" aria-hidden />
  );
}
