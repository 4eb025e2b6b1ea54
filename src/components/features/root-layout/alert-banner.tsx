/*
 * Shows up to three lines about maintenance, faulty models and an error, with a button that
 * dismisses them together. A dismissal is the notice's time, kept both in the browser's storage
 * for later visits and in state for the present one. The banner hides as long as that time equals
 * the one it is given, so a notice with a new time shows again.
 */
import { TriangleAlert, X } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatList } from "#/i18n/format-list.ts";
import { i18n, VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Holds a single time, so a new dismissal replaces the one before.
 */
const DISMISSED_KEY = "alert_banner_dismissed_at";

type AlertBannerProps = {
  maintenanceStartTime: string | null;
  faultyModels: string[];
  /** A translation key or a text. */
  errorMessage: string | null;
  /** Names the notice: one with another time has not been dismissed. */
  updatedAt: string;
};

function formatStartTime(time: string): string {
  return new Date(time).toLocaleString(i18n.language, {
    year: "numeric",
    month: "short",
    day: "numeric",
    hour: "2-digit",
    minute: "2-digit",
    timeZoneName: "short",
  });
}

/** What the deployment has to tell everybody, until the user has read it. */
export function AlertBanner({
  maintenanceStartTime,
  faultyModels,
  errorMessage,
  updatedAt,
}: AlertBannerProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { currentPath } = useNavigation();
  // The storage is read once, on mount; after that the state alone decides.
  const [dismissedAt, setDismissedAt] = useState(() =>
    parseStoredJson(readBrowserStorage("localStorage", DISMISSED_KEY)),
  );

  // A part with nothing to tell becomes "" and is filtered out, so two faulty models and no other
  // news leave one line.
  const lines = [
    maintenanceStartTime
      ? t(I18nKey.MAINTENANCE$SCHEDULED_MESSAGE, { time: formatStartTime(maintenanceStartTime) })
      : "",
    faultyModels.length > 0
      ? `${t(I18nKey.ALERT$FAULTY_MODELS_MESSAGE)} ${formatList(faultyModels)}`
      : "",
    // A text that is no key comes back as it is.
    errorMessage?.trim() ? t(errorMessage) : "",
  ].filter(Boolean);
  if (lines.length === 0 || dismissedAt === updatedAt) return null;

  function dismiss() {
    // Written as JSON because it is read back as JSON: a bare 1 would come back as a number and
    // never equal the string "1".
    writeBrowserStorage("localStorage", DISMISSED_KEY, JSON.stringify(updatedAt));
    setDismissedAt(updatedAt);
  }

  return (
    <div
      role="status"
      data-testid="alert-banner"
      className={cn(
        "border-primary bg-tavrel-base text-contrast m-2 flex items-center gap-3 rounded-lg border p-3 text-sm",
        currentPath === "/" && "me-4 mt-4",
      )}
    >
      <TriangleAlert className="text-primary size-5 shrink-0" aria-hidden />
      <div className="min-w-0 flex-1 wrap-break-word">
        {lines.map((line) => (
          <p key={line}>{line}</p>
        ))}
      </div>
      <button
        type="button"
        data-testid="dismiss-button"
        aria-label={t(I18nKey.BUTTON$CLOSE)}
        onClick={dismiss}
        className="text-muted hover:bg-surface-raised hover:text-contrast rounded-full p-1.5"
      >
        <X className="size-4" aria-hidden />
      </button>
    </div>
  );
}
