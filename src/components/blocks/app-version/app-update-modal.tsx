/*
 * Shows the installed version, a button that checks for a newer one, the result of that check and,
 * if there is an update, the commands that install it. The dialog keeps no update state:
 * everything comes in through the update prop, and pressing the button calls update.check. The
 * result then returns as new props from whoever holds the hook. Closing is likewise left to the
 * caller.
 */
import { useTranslation } from "react-i18next";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { CheckForUpdatesButton } from "./check-for-updates-button.tsx";
import { ReleaseNotesLink } from "./release-notes-link.tsx";
import { UpdateCommandTabs } from "./update-command-tabs.tsx";
import { UpdateStatusIcon } from "./update-status-icon.tsx";
import type { AppUpdate } from "./use-app-update.ts";

/**
 * Turns the update into one message, where the order of the checks matters: a check under way
 * hides an earlier answer, and a missing answer is reported before any version is compared.
 */
function UpdateResult({ status, latestVersion, isChecking }: AppUpdate) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Comes first, so checking again from "available" shows the checking text and not the old
  // banner.
  if (isChecking) return t(I18nKey.SETTINGS$APP_UPDATE_CHECKING);
  if (status === "unknown") return t(I18nKey.SETTINGS$APP_UPDATE_CHECK_FAILED);
  // With "unknown" handled above, false here can only mean "up-to-date", which is why the success
  // tone and the latest-version message are right for it.
  const hasUpdate = status === "available";
  return (
    <div
      className={cn(
        "flex items-center gap-2 rounded-lg px-3 py-2",
        statusToneBannerClassName[hasUpdate ? "info" : "success"],
      )}
    >
      <UpdateStatusIcon status={status} />
      <p>
        {hasUpdate
          ? t(I18nKey.SETTINGS$APP_UPDATE_AVAILABLE_MESSAGE, { version: latestVersion })
          : t(I18nKey.SETTINGS$APP_UPDATE_LATEST_MESSAGE)}{" "}
        <ReleaseNotesLink testId="agent-tavrel-update-release-notes" />
      </p>
    </div>
  );
}

/**
 * The button for checking stays in place whatever the status, while the commands appear only for
 * "available". They remain visible during a new check as long as the status itself does not
 * change.
 */
export function AppUpdateModal({ update, onClose }: { update: AppUpdate; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Used twice, as the accessible name of the dialog and as its visible heading, so that both say
  // the same.
  const title = t(I18nKey.SETTINGS$APP_UPDATE_CARD_TITLE);
  // The aria-live element below is rendered in every state and only its content changes, since
  // screen readers announce changes reliably only in a region that already exists.
  return (
    <ModalBackdrop aria-label={title} onClose={onClose}>
      <ModalBody
        width="md"
        testID="agent-tavrel-update-modal"
        className={cn(
          MODAL_MAX_WIDTH_VIEWPORT,
          "relative max-h-[90dvh] items-stretch gap-4 overflow-y-auto text-sm",
        )}
      >
        <ModalCloseButton testId="close-agent-tavrel-update-modal" onClose={onClose} />
        <div className="pe-8">
          <h2 className={modalTitleClassName}>{title}</h2>
          <p className="text-modal-description">
            {t(I18nKey.SETTINGS$APP_UPDATE_VERSION_LABEL)} {update.installedVersion}
          </p>
        </div>
        <CheckForUpdatesButton
          testId="agent-tavrel-update-check-button"
          isChecking={update.isChecking}
          onClick={update.check}
        />
        <div
          data-testid="agent-tavrel-update-status"
          aria-live="polite"
          className="text-modal-description"
        >
          <UpdateResult {...update} />
        </div>
        {update.status === "available" && (
          <div className="border-divider flex flex-col gap-3 border-t pt-4">
            <div>
              <h3 className="text-contrast font-medium">
                {t(I18nKey.SETTINGS$APP_UPDATE_HOW_TO_UPDATE)}
              </h3>
              <p className="text-modal-description">
                {t(I18nKey.SETTINGS$APP_UPDATE_RUN_COMMANDS)}
              </p>
            </div>
            <UpdateCommandTabs />
          </div>
        )}
      </ModalBody>
    </ModalBackdrop>
  );
}
