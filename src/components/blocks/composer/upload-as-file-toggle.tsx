/*
 * Draws a small button in a corner that shows and flips whether images are uploaded as files. The
 * caller owns the state: it passes active in and changes it in onToggle.
 */
import { FileCheck, FileUp } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/** Whether the agent gets an image as a file of its workspace instead of seeing it. */
export function UploadAsFileToggle({
  active,
  onToggle,
}: {
  active: boolean;
  onToggle: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Names what a click will do, not how things stand; the state shows in the icon, the colours and
  // aria-pressed. It serves as both tooltip and accessible name.
  const label = t(
    active
      ? I18nKey.CHAT_INTERFACE$DO_NOT_UPLOAD_AS_FILE
      : I18nKey.CHAT_INTERFACE$UPLOAD_IMAGES_AS_FILES,
  );
  const Icon = active ? FileCheck : FileUp;
  return (
    <StyledTooltip content={label} placement="top">
      <button
        type="button"
        aria-label={label}
        aria-pressed={active}
        onClick={(event) => {
          // Keeps the click from also reaching React click handlers of the elements around the
          // button.
          event.stopPropagation();
          onToggle();
        }}
        className={cn(
          "absolute right-1 bottom-1 flex size-5 cursor-pointer items-center justify-center rounded",
          active ? "bg-contrast text-contrast-foreground" : "bg-surface-raised/90",
        )}
      >
        <Icon aria-hidden size={12} />
      </button>
    </StyledTooltip>
  );
}
