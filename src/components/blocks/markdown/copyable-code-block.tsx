import type { ReactNode } from "react";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import { hoverRevealActionClassName } from "#/utils/classes/hover-reveal-classes.ts";
import { cn } from "#/utils/cn.ts";

/** A block with a button that copies its text. */
export function CopyableCodeBlock({ text, children }: { text: string; children: ReactNode }) {
  const { isCopied, copy } = useCopyToClipboard(text);
  return (
    <div className="group relative my-3">
      {/* Where it is always there, it stands above the code and not on it. */}
      <div
        className={cn(
          "z-10 flex justify-end pb-1 [@media(hover:hover)_and_(pointer:fine)]:absolute [@media(hover:hover)_and_(pointer:fine)]:top-2 [@media(hover:hover)_and_(pointer:fine)]:right-2",
          hoverRevealActionClassName(isCopied),
        )}
      >
        <CopyToClipboardButton mode={isCopied ? "copied" : "copy"} onClick={copy} />
      </div>
      {children}
    </div>
  );
}
