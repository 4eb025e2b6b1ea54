import { CircleCheck } from "lucide-react";
import { cn } from "#/utils/cn.ts";

/** Whether a key is stored. The text beside it says of what. */
export function KeyStatusIcon({ isSet }: { isSet: boolean }) {
  return (
    <CircleCheck
      data-testid={isSet ? "set-indicator" : "unset-indicator"}
      className={cn("size-4 shrink-0", isSet ? "text-feedback-success" : "text-feedback-error")}
      aria-hidden
    />
  );
}
