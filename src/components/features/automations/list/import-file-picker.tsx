/*
 * Offers two ways to hand over a file: a click opens the browser's file dialog through a hidden
 * input, and a drop takes the file from the drag. Both end in onFile with the first file only. Its
 * content is not looked at here, and accept limits just the file dialog, so a dropped file may be
 * of any type.
 */
import { Upload } from "lucide-react";
import { type DragEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { HelpLink } from "#/components/shared/help-link.tsx";
import { AUTOMATION_EXPORT_FORMAT_DOCS_URL } from "#/constants/product-url.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/** Takes a file that is chosen or dropped. */
export function ImportFilePicker({ onFile }: { onFile: (file: File) => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const inputRef = useRef<HTMLInputElement>(null);
  const [isDraggedOver, setIsDraggedOver] = useState(false);

  function handleDragLeave({ currentTarget, relatedTarget }: DragEvent) {
    // The event also fires when the pointer moves onto a child such as the icon; relatedTarget
    // then lies inside the zone and the highlight stays. Outside the window relatedTarget is null,
    // which counts as having left.
    const isInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
    if (!isInside) setIsDraggedOver(false);
  }

  function handleDrop(event: DragEvent) {
    // Otherwise the browser would handle the dropped file itself, for instance by opening it.
    event.preventDefault();
    setIsDraggedOver(false);
    // Dragged text brings no files, so file is undefined and nothing happens.
    const [file] = event.dataTransfer.files;
    if (file) onFile(file);
  }

  return (
    <>
      <HelpLink
        size="settings"
        text={t(I18nKey.AUTOMATIONS$IMPORT_EXPLAIN)}
        linkText={t(I18nKey.AUTOMATIONS$IMPORT_FORMAT_DOCS)}
        href={AUTOMATION_EXPORT_FORMAT_DOCS_URL}
      />
      <p className="text-muted text-sm">{t(I18nKey.AUTOMATIONS$IMPORT_DISABLED_NOTICE)}</p>
      <input
        ref={inputRef}
        type="file"
        accept="application/json,.json"
        hidden
        data-testid="automation-import-input"
        onChange={({ currentTarget }) => {
          // Has to be taken out before the input is cleared, which empties its file list.
          const [file] = currentTarget.files ?? [];
          // So that the same file can be chosen again.
          currentTarget.value = "";
          if (file) onFile(file);
        }}
      />
      <div
        data-testid="automation-import-drop-zone"
        onClick={() => inputRef.current?.click()}
        onDragOver={(event) => {
          // Browsers allow a drop only where dragover is cancelled; without this handleDrop would
          // not run.
          event.preventDefault();
          setIsDraggedOver(true);
        }}
        onDragLeave={handleDragLeave}
        onDrop={handleDrop}
        className={cn(
          "flex cursor-pointer flex-col items-center gap-2 rounded-xl border border-dashed p-8 text-sm",
          isDraggedOver ? "border-contrast bg-interactive-hover" : "border-border",
        )}
      >
        <Upload className="text-muted size-6" aria-hidden />
        <span>{t(I18nKey.AUTOMATIONS$IMPORT_DROPZONE)}</span>
        <span className="text-muted text-xs">{t(I18nKey.AUTOMATIONS$IMPORT_OR)}</span>
        <BrandButton
          type="button"
          variant="secondary"
          onClick={(event) => {
            // The button lies inside the clickable zone, whose own handler would otherwise open
            // the file dialog a second time.
            event.stopPropagation();
            inputRef.current?.click();
          }}
        >
          {t(I18nKey.AUTOMATIONS$IMPORT_CHOOSE_FILE)}
        </BrandButton>
      </div>
    </>
  );
}
