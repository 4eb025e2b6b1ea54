/*
 * Covers its positioned ancestor with a hint to drop files, and takes no pointer events, so that
 * drags and drops still reach the elements beneath it.
 */
import { ImageUp } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function FileDropOverlay() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="bg-surface-raised pointer-events-none absolute inset-0 z-10 flex flex-col items-center justify-center gap-2 rounded-[inherit]">
      <ImageUp aria-hidden size={28} />
      <span className="text-sm">{t(I18nKey.COMMON$DROP_YOUR_FILES_HERE)}</span>
    </div>
  );
}
