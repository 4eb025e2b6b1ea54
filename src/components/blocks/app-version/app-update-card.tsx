/*
 * Shows the installed version with a badge for its update status, and opens a dialog with the
 * details on click. One useAppUpdate result feeds the card and the dialog, so the two agree and a
 * check started in the dialog also reaches the badge. The dialog's code is loaded only when it is
 * first opened.
 */
import { lazy, Suspense, useState } from "react";
import { useTranslation } from "react-i18next";
import { PACKAGE_REGISTRY_ADDRESS } from "#/constants/distribution.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { UpdateStatusIcon } from "./update-status-icon.tsx";
import { type AppUpdateStatus, useAppUpdate } from "./use-app-update.ts";

/**
 * React's lazy expects a module with a default export, so the named export is wrapped as one.
 */
const AppUpdateModal = lazy(async () => {
  const { AppUpdateModal } = await import("./app-update-modal.tsx");
  return { default: AppUpdateModal };
});

/**
 * There is no entry for "unknown", so a lookup needs that status ruled out first.
 */
const BADGES = {
  available: {
    labelKey: I18nKey.SETTINGS$APP_UPDATE_BADGE_UPDATE_AVAILABLE,
    className: cn("rounded-full px-2 py-0.5", statusToneBadgeClassName.info),
  },
  "up-to-date": {
    labelKey: I18nKey.SETTINGS$APP_UPDATE_BADGE_UP_TO_DATE,
    className: "text-status-success",
  },
};

function UpdateBadge({ status }: { status: AppUpdateStatus }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // This also narrows the type, without which indexing BADGES with the status would not compile.
  if (status === "unknown") return null;
  const { labelKey, className } = BADGES[status];
  return (
    <span
      data-testid="agent-tavrel-update-badge"
      className={cn("flex shrink-0 items-center gap-1 text-xs", className)}
    >
      <UpdateStatusIcon status={status} size={14} />
      {t(labelKey)}
    </span>
  );
}

const CARD_CLASS_NAME = "border-border-subtle rounded-lg border px-3 py-2";

/** The app's version among the settings, and what is newer, where this build knows whom to ask. */
export function AppUpdateCard({ hideWhenUpToDate = false }: { hideWhenUpToDate?: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  const update = useAppUpdate();
  // With hideWhenUpToDate an "unknown" status hides the card too, not only "up-to-date". The hooks
  // stay above this return so that their order is the same on every render.
  if (!update || (hideWhenUpToDate && update.status !== "available")) return null;
  // Shared by the button and the plain box below. It is built from spans because a button may
  // contain only phrasing content.
  const version = (
    <>
      <span className="flex items-center justify-between gap-2">
        <span className="text-contrast truncate text-sm">
          {t(I18nKey.SETTINGS$APP_UPDATE_CARD_TITLE)}
        </span>
        <UpdateBadge status={update.status} />
      </span>
      <span className="text-muted block text-xs">
        {t(I18nKey.SETTINGS$APP_UPDATE_VERSION_LABEL)} {update.installedVersion}
      </span>
    </>
  );
  // Without PACKAGE_REGISTRY_ADDRESS there is no button, so isOpen stays false and the dialog is
  // not loaded.
  return (
    <section data-testid="agent-tavrel-update-card">
      {PACKAGE_REGISTRY_ADDRESS ? (
        <button
          type="button"
          data-testid="agent-tavrel-update-toggle"
          aria-haspopup="dialog"
          onClick={() => setIsOpen(true)}
          className={cn(
            CARD_CLASS_NAME,
            "transition-control-shell hover:bg-interactive-hover-low w-full text-start duration-75 motion-reduce:transition-none",
          )}
        >
          {version}
        </button>
      ) : (
        <div className={CARD_CLASS_NAME}>{version}</div>
      )}
      {isOpen && (
        <Suspense>
          <AppUpdateModal update={update} onClose={() => setIsOpen(false)} />
        </Suspense>
      )}
    </section>
  );
}
