/*
 * Shows an attached file as a chip with its name and the label of its extension. The presence of
 * `onRemove` switches the whole look: a file icon and a remove button with it, a spinner and a
 * muted name without it.
 */
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgFile } from "#/icons/file.tsx";
import { cn } from "#/utils/cn.ts";
import { getFileExtensionLabel } from "#/utils/conversations/attachments.ts";
import { RemoveAttachmentButton } from "./remove-attachment-button.tsx";

/** Without `onRemove` the file is still being read. */
export function FilePreviewChip({ name, onRemove }: { name: string; onRemove?: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The chip has a fixed width, so a long name is cut off and the `title` gives it in full. The
  // column of text needs `min-w-0` for that, as a flex item would otherwise not shrink below its
  // content.
  return (
    <div className="group border-border bg-surface-raised relative flex h-14 w-44 shrink-0 items-center gap-2 rounded-lg border px-2.5">
      {onRemove ? (
        <SvgFile aria-hidden className="text-muted size-5 shrink-0" />
      ) : (
        <LoadingSpinner size="small" className="size-5 shrink-0" outerClassName="size-5" />
      )}
      <div className="flex min-w-0 flex-col">
        <span title={name} className={cn("truncate text-xs", !onRemove && "text-muted")}>
          <RevealedText>{name}</RevealedText>
        </span>
        <span className="text-muted text-[10px]">{getFileExtensionLabel(name)}</span>
      </div>
      {onRemove && (
        <RemoveAttachmentButton
          onClick={onRemove}
          ariaLabel={t(I18nKey.CHAT_INTERFACE$REMOVE_FILE, { fileName: name })}
        />
      )}
    </div>
  );
}
