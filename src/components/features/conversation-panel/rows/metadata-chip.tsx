import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

export const metadataChipClassName =
  "bg-contrast/5 text-text-secondary inline-flex h-4 max-w-full min-w-0 items-center gap-1 rounded-full px-1.5 text-[10px] leading-none";

/** Icons of every kind get the same size in a chip. */
const ICON_CLASS_NAME = "[&>svg]:size-3 [&>svg]:shrink-0";

type MetadataChipProps = {
  icon: ReactNode;
  label: string;
  /** What the chip has no room for. */
  title?: string;
  className?: string;
  "data-fitting-item"?: boolean;
};

/** A small fact about a conversation, on its row. */
export function MetadataChip({ icon, label, className, ...attributes }: MetadataChipProps) {
  return (
    <span {...attributes} className={cn(metadataChipClassName, ICON_CLASS_NAME, className)}>
      {icon}
      <span dir="auto" className="truncate leading-4">
        {label}
      </span>
    </span>
  );
}
