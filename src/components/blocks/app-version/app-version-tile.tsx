/*
 * Shows a button with the app's version and status icon that opens the version dialog. Tile and
 * dialog share one useAppUpdate result, so a check made in the dialog also changes the tile. The
 * dialog's code is fetched when it is first opened.
 */
import { lazy, Suspense, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { UpdateStatusIcon } from "./update-status-icon.tsx";
import { useAppUpdate } from "./use-app-update.ts";

/**
 * Wraps the named export as the default one that lazy requires.
 */
const AppVersionModal = lazy(async () => {
  const { AppVersionModal } = await import("./app-version-modal.tsx");
  return { default: AppVersionModal };
});

/** The app's version at the foot of the sidebar. */
export function AppVersionTile({
  className,
  hideWhenUpToDate = false,
}: {
  className?: string;
  hideWhenUpToDate?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  const update = useAppUpdate();
  // Must follow the hooks above, whose order may not vary between renders.
  if (!update) return null;
  const { status, installedVersion, latestVersion } = update;
  const hasUpdate = status === "available";
  // Hides the tile for "unknown" as well as for "up-to-date".
  if (hideWhenUpToDate && !hasUpdate) return null;

  // Title and number change together: with 1.54.0 installed and 1.55.0 available, the tile
  // announces a new version and shows 1.55.0 alone.
  const titleKey = hasUpdate
    ? I18nKey.SETTINGS$VERSION_TILE_NEW_VERSION
    : I18nKey.SETTINGS$VERSION_PRODUCT_NAME;
  return (
    <>
      <button
        type="button"
        data-testid="agent-tavrel-version-tile"
        aria-label={t(I18nKey.SETTINGS$VERSION_TILE_ARIA_LABEL)}
        onClick={() => setIsOpen(true)}
        className={cn(
          "transition-control-shell hover:bg-interactive-hover-low flex w-full items-center gap-3 rounded-lg px-3 py-2 text-start duration-75 motion-reduce:transition-none",
          className,
        )}
      >
        <span className="min-w-0 flex-1">
          <span className="text-contrast block truncate text-sm">{t(titleKey)}</span>
          <span className="text-muted block truncate text-xs">
            {t(I18nKey.SETTINGS$APP_UPDATE_VERSION_LABEL)}{" "}
            {hasUpdate ? latestVersion : installedVersion}
          </span>
        </span>
        <UpdateStatusIcon status={status} />
      </button>
      {isOpen && (
        <Suspense>
          <AppVersionModal update={update} onClose={() => setIsOpen(false)} />
        </Suspense>
      )}
    </>
  );
}
