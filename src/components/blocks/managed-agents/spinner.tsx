import { LoaderCircle } from "lucide-react";
import { cn } from "#/utils/cn.ts";

/** As small as the text beside it, which says what goes on. */
export function Spinner({ className }: { className?: string }) {
  return (
    <LoaderCircle
      aria-hidden
      className={cn("size-4 shrink-0 animate-spin motion-reduce:animate-none", className)}
    />
  );
}
