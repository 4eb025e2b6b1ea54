/*
 * Shows what is known about the app's version, in one of two layouts. With an update there are the
 * new version, both version numbers in a sentence and the commands to install it. Otherwise there
 * are the installed version, a line on whether it is the latest, and a button to check again. The
 * dialog only renders the update it is given; pressing the button calls check, and the answer
 * arrives as a new prop.
 */
import { useTranslation } from "react-i18next";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { CheckForUpdatesButton } from "./check-for-updates-button.tsx";
import { ReleaseNotesLink } from "./release-notes-link.tsx";
import { UpdateCommandTabs } from "./update-command-tabs.tsx";
import { UpdateStatusIcon } from "./update-status-icon.tsx";
import type { AppUpdate } from "./use-app-update.ts";

/**
 * Has a key for each status, so the lookup in the heading needs no fallback. For "unknown" the
 * title is neutral and says nothing about being current.
 */
const TITLE_KEYS = {
  available: I18nKey.SETTINGS$VERSION_UPDATE_AVAILABLE,
  "up-to-date": I18nKey.SETTINGS$VERSION_UP_TO_DATE_TITLE,
  unknown: I18nKey.SETTINGS$VERSION_PRODUCT_NAME,
};

export function AppVersionModal({ update, onClose }: { update: AppUpdate; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The isChecking flag reaches only the button, so the title and the message keep showing the
  // previous answer while a check runs.
  const { status, installedVersion, latestVersion, isChecking, check } = update;
  // Decides between the layouts. The check button belongs to the other one, so it disappears as
  // soon as an update is found. The remaining choice between "up-to-date" and "unknown" is made
  // further down.
  const hasUpdate = status === "available";
  return (
    <ModalBackdrop aria-label={t(I18nKey.SETTINGS$VERSION_MODAL_ARIA_LABEL)} onClose={onClose}>
      <ModalBody
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative items-stretch gap-4 text-sm")}
      >
        <ModalCloseButton testId="agent-tavrel-version-modal-close" onClose={onClose} />
        <div className="flex items-center gap-2 pe-8">
          <UpdateStatusIcon status={status} />
          <h2 className={modalTitleClassName}>{t(TITLE_KEYS[status])}</h2>
          {hasUpdate && (
            <span className={cn("rounded-full px-2 py-0.5 text-xs", statusToneBadgeClassName.info)}>
              {latestVersion}
            </span>
          )}
        </div>
        {hasUpdate ? (
          <>
            <p className="text-modal-description">
              {t(I18nKey.SETTINGS$VERSION_UPDATE_MESSAGE, {
                installed: installedVersion,
                latest: latestVersion,
              })}{" "}
              <ReleaseNotesLink />
            </p>
            <UpdateCommandTabs />
          </>
        ) : (
          <>
            <div className="text-modal-description">
              <p>{t(I18nKey.SETTINGS$VERSION_INSTALLED, { version: installedVersion })}</p>
              {status === "up-to-date" ? (
                <p>
                  {t(I18nKey.SETTINGS$VERSION_LATEST_MESSAGE)} <ReleaseNotesLink />
                </p>
              ) : (
                <p>{t(I18nKey.SETTINGS$VERSION_CHECK_UNAVAILABLE)}</p>
              )}
            </div>
            <CheckForUpdatesButton isChecking={isChecking} onClick={check} />
          </>
        )}
      </ModalBody>
    </ModalBackdrop>
  );
}
