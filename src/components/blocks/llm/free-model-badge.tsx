/*
 * Shows the shared label for free models as a small pill.
 */
import { FREE_MODEL_BADGE_LABEL } from "#/utils/profiles/model-id.ts";

export function FreeModelBadge() {
  return (
    <span className="bg-interactive-selected text-contrast shrink-0 rounded-full px-1.5 text-xs">
      {FREE_MODEL_BADGE_LABEL}
    </span>
  );
}
