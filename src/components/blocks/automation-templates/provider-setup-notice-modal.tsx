/*
 * Shows a notice that names the git hosts and offers two ways on: continue or cancel. It keeps no
 * state and doesn't close itself, so it stays until the parent stops rendering it. `LaunchDialog`
 * opens it for the "provider-notice" step and passes in names that are ready to show.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatEnumeration } from "#/i18n/format-list.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";

type ProviderSetupNoticeModalProps = {
  /**
   * Serves as the visible title and as the accessible name of the dialog.
   */
  automationName: string;
  /** The names of the git hosts. */
  providers: readonly string[];
  /**
   * Runs from the primary button alone; in `LaunchDialog` it leads to the installation of these
   * same providers.
   */
  onContinue: () => void;
  /**
   * The backdrop, the close button and the Cancel button share it, so it can't tell how the user
   * left.
   */
  onCancel: () => void;
};

/** Tells that a company's own cloud isn't connected to a git host, and what can be done without that. */
export function ProviderSetupNoticeModal({
  automationName,
  providers,
  onContinue,
  onCancel,
}: ProviderSetupNoticeModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Both sentences below take this one value, so several hosts share a single notice instead of
  // getting one each.
  const provider = formatEnumeration(providers);
  return (
    <ModalBackdrop aria-label={automationName} onClose={onCancel}>
      <ModalBody
        testID="provider-setup-notice"
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative items-stretch")}
      >
        <ModalCloseButton testId="provider-setup-notice-close" onClose={onCancel} />
        <h2 className={cn(modalTitleClassName, "pe-8")}>{automationName}</h2>
        <div className="text-modal-description flex flex-col gap-2 text-sm">
          <p>{t(I18nKey.RECOMMENDED_AUTOMATIONS$PROVIDER_NOT_CONFIGURED, { provider })}</p>
          <p>{t(I18nKey.RECOMMENDED_AUTOMATIONS$PROVIDER_ALTERNATIVE, { provider })}</p>
        </div>
        <div className="flex justify-end gap-2">
          <BrandButton
            type="button"
            variant="tertiary"
            testId="provider-setup-notice-cancel"
            onClick={onCancel}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="primary"
            testId="provider-setup-notice-continue"
            onClick={onContinue}
          >
            {t(I18nKey.BUTTON$CONTINUE)}
          </BrandButton>
        </div>
      </ModalBody>
    </ModalBackdrop>
  );
}
