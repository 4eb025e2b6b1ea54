/*
 * Shows a labelled group of folder shortcuts that wrap in a row on narrow screens and stack from
 * the sm breakpoint up. A click hands the folder's path to the parent through onOpen. The
 * component keeps no state, so the highlight moves only when the parent passes a new current path.
 */
import { SvgFolder } from "#/icons/folder.tsx";
import type { HostLocation } from "#/types/workspace.ts";
import { dropdownItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

type WorkspaceFolderSectionProps = {
  /**
   * Used both as the visible heading and as the section's accessible name.
   */
  label: string;
  folders: readonly HostLocation[];
  /** The path of the open folder. */
  current: string | null;
  onOpen: (path: string) => void;
};

/** Short ways to folders that are often wanted. */
export function WorkspaceFolderSection({
  label,
  folders,
  current,
  onOpen,
}: WorkspaceFolderSectionProps) {
  // Without folders the heading goes too, so no empty group is left.
  if (folders.length === 0) return null;
  return (
    <section aria-label={label}>
      <h3 className="text-muted px-2 pb-1 text-xs">{label}</h3>
      <div className="flex flex-wrap sm:flex-col">
        {folders.map((folder) => (
          <button
            key={folder.path}
            type="button"
            aria-current={folder.path === current || undefined}
            title={folder.path}
            onClick={() => onOpen(folder.path)}
            className={cn(
              dropdownItemClassName,
              "w-auto min-w-0 sm:w-full",
              folder.path === current && "bg-interactive-selected",
            )}
          >
            <SvgFolder aria-hidden className="text-muted size-4 shrink-0" />
            <span className="truncate">{folder.label}</span>
          </button>
        ))}
      </div>
    </section>
  );
}
