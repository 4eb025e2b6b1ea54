import { type ReactNode, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { LlmSettingsInputsSkeleton } from "./llm-settings-inputs-skeleton.tsx";
import { SettingsNotice } from "./settings-notice.tsx";

/** Requests themselves give up only after minutes. */
const PATIENCE_MS = 10_000;

/** Waits for the settings of a form, and offers to ask again when that takes too long. */
export function SettingsLoading({
  placeholder = <LlmSettingsInputsSkeleton />,
  onRetry,
}: {
  placeholder?: ReactNode;
  onRetry: () => Promise<unknown>;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOverdue, setIsOverdue] = useState(false);
  useEffect(() => {
    if (isOverdue) return;
    const timer = setTimeout(setIsOverdue, PATIENCE_MS, true);
    return () => clearTimeout(timer);
  }, [isOverdue]);

  if (!isOverdue) return placeholder;
  return (
    <SettingsNotice
      testId="settings-overdue"
      text={t(I18nKey.ERROR$BACKEND_REQUEST_TIMEOUT)}
      onRetry={() => {
        setIsOverdue(false);
        return onRetry();
      }}
    />
  );
}
