import { cn } from "#/utils/cn.ts";

/** One line of text, which shows itself whole as a tooltip where it had to be cut. */
export function TruncatedText({ children, className }: { children: string; className?: string }) {
  return (
    <span
      dir="auto"
      className={cn("aligned-with-parent truncate", className)}
      // Only now is it known whether it fits.
      onPointerEnter={({ currentTarget: line }) => {
        if (line.scrollWidth > line.clientWidth) line.title = children;
        else line.removeAttribute("title");
      }}
    >
      {children}
    </span>
  );
}
