/*
 * Shows a small spinner above a translated message, centred in all the space its parent gives it;
 * the caller decides when to put the real content in its place.
 */
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/** Stands where something will be that only a running agent can tell. */
export function RuntimeWaitingPlaceholder({
  testId = "runtime-waiting",
  messageKey = I18nKey.DIFF_VIEWER$WAITING_FOR_RUNTIME,
  className,
}: {
  testId?: string;
  messageKey?: I18nKey;
  className?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The status role makes this a polite live region, so assistive technology can announce the
  // message without a move of the focus.
  return (
    <div
      role="status"
      data-testid={testId}
      className={cn(
        "text-muted flex size-full flex-col items-center justify-center gap-3 text-center text-sm",
        className,
      )}
    >
      <LoadingSpinner size="small" />
      {t(messageKey)}
    </div>
  );
}
