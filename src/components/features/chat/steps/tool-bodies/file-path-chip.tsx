/*
 * Shows a file's path as a small chip, which is a button where path links are enabled by the
 * context and plain text elsewhere. Both forms share the same content and look.
 */
import { use } from "react";
import { PathLinksEnabledContext } from "../event-title.tsx";
import { openFileInFilesTab } from "#/hooks/client-tools/tavrel-ui.ts";
import { SvgFile } from "#/icons/file.tsx";
import { cn } from "#/utils/cn.ts";

/** Names a file, and opens it. `range` are the lines that it is about, such as "10-20". */
export function FilePathChip({ path, range }: { path: string; range?: string }) {
  const isLink = use(PathLinksEnabledContext);
  const className =
    "border-border bg-surface-raised text-text-secondary flex max-w-full items-center gap-1.5 self-start rounded-md border px-2 py-0.5 text-start font-mono text-xs";
  // With the path "a.ts" and the range "10-20" the chip reads "a.ts:10-20". The range is only
  // shown; opening uses the path alone.
  const content = (
    <>
      <SvgFile width={14} height={14} className="shrink-0" aria-hidden />
      <span className="min-w-0 break-all">{range ? `${path}:${range}` : path}</span>
    </>
  );
  if (!isLink) {
    return (
      <span className={className} title={path}>
        {content}
      </span>
    );
  }
  return (
    <button
      type="button"
      title={path}
      className={cn(className, "hover:text-contrast")}
      onClick={(event) => {
        // Keeps the click from also reaching a clickable element around the chip.
        event.stopPropagation();
        openFileInFilesTab(path);
      }}
    >
      {content}
    </button>
  );
}
