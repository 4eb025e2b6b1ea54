import { cn } from "#/utils/cn.ts";

export function Separator({
  inset = "none",
  className,
  testId,
}: {
  /** "menu": from edge to edge of a menu, across its inner spacing. */
  inset?: "none" | "menu";
  className?: string;
  testId?: string;
}) {
  const isInMenu = inset === "menu";
  return (
    <div
      role="separator"
      data-testid={testId}
      className={cn("w-full shrink-0", isInMenu ? "relative h-3" : "bg-border h-px", className)}
    >
      {isInMenu && (
        <span
          aria-hidden="true"
          className="bg-border absolute -inset-x-1 top-1/2 h-px -translate-y-1/2"
        />
      )}
    </div>
  );
}
