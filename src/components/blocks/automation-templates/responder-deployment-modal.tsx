/*
 * Renders a dialog with two ways to run an automation, side by side. The local one calls
 * onContinueLocal, the hosted one hands a fixed address to onOpenUrl. The dialog keeps no state:
 * the parent decides when it shows, and its isPending locks both actions and both ways to close.
 * The two options are plain records that go through the same markup, so a change to the look
 * reaches both.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { PRODUCT_URL } from "#/constants/distribution.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { cloudIntegrationsUrl } from "#/utils/git/cloud-integrations-url.ts";

/**
 * Built once when the module loads, from the production host and null for the organisation. It
 * therefore doesn't follow the active backend, unlike the address that useAutomationLaunch builds.
 */
const CLOUD_INTEGRATIONS_URL = cloudIntegrationsUrl({ host: PRODUCT_URL.PRODUCTION }, null);

type ResponderDeploymentModalProps = {
  /** The local set-up runs, and can't be left. */
  isPending: boolean;
  /**
   * Reached from the backdrop and from the close button, and from neither while isPending is true.
   */
  onClose: () => void;
  onContinueLocal: () => void;
  /**
   * Receives the address and does the opening itself; the dialog doesn't touch the window.
   */
  onOpenUrl: (url: string) => void;
};

/** Asks where an automation should run that has to listen all the time. */
export function ResponderDeploymentModal({
  isPending,
  onClose,
  onContinueLocal,
  onOpenUrl,
}: ResponderDeploymentModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const title = t(I18nKey.RESPONDER_DEPLOYMENT$TITLE);
  // The records hold translation keys, which are turned into texts in the map below. There, title
  // is renamed to name, since title is already the translated heading of the dialog. isBusy
  // differs from isPending on purpose: a running local set-up disables both buttons, but just the
  // local one is announced as busy.
  const options = [
    {
      testId: "responder-deployment-option-local",
      title: I18nKey.RESPONDER_DEPLOYMENT$LOCAL_TITLE,
      description: I18nKey.RESPONDER_DEPLOYMENT$LOCAL_DESCRIPTION,
      action: I18nKey.RESPONDER_DEPLOYMENT$LOCAL_ACTION,
      actionTestId: "responder-deployment-continue-local",
      isBusy: isPending,
      run: onContinueLocal,
    },
    {
      testId: "responder-deployment-option-velquin-cloud",
      title: I18nKey.RESPONDER_DEPLOYMENT$VELQUIN_CLOUD_TITLE,
      description: I18nKey.RESPONDER_DEPLOYMENT$VELQUIN_CLOUD_DESCRIPTION,
      action: I18nKey.RESPONDER_DEPLOYMENT$VELQUIN_CLOUD_ACTION,
      actionTestId: "responder-deployment-open-velquin-cloud",
      isBusy: false,
      // The arrow function supplies the address, while onContinueLocal takes no argument and is
      // passed as it is.
      run: () => onOpenUrl(CLOUD_INTEGRATIONS_URL),
    },
  ];
  // While pending, the backdrop gets no handler at all, whereas the close button keeps its handler
  // and is disabled.
  return (
    <ModalBackdrop aria-label={title} onClose={isPending ? undefined : onClose}>
      <ModalBody
        testID="responder-deployment-modal"
        width="xl"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative items-stretch")}
      >
        <ModalCloseButton
          testId="responder-deployment-modal-close"
          onClose={onClose}
          disabled={isPending}
        />
        <div className="flex flex-col gap-2 pe-8">
          <h2 className={modalTitleClassName}>{title}</h2>
          <p className="text-modal-description text-sm">
            {t(I18nKey.RESPONDER_DEPLOYMENT$DESCRIPTION)}
          </p>
        </div>
        <div className="grid gap-4 sm:grid-cols-2">
          {options.map(
            ({ testId, title: name, description, action, actionTestId, isBusy, run }) => (
              <section
                key={testId}
                data-testid={testId}
                className="border-border flex flex-col gap-2 rounded-xl border p-4 text-sm"
              >
                <h3 className="text-contrast font-medium">{t(name)}</h3>
                <p className="text-muted mb-2">{t(description)}</p>
                <BrandButton
                  type="button"
                  variant="primary"
                  testId={actionTestId}
                  isDisabled={isPending}
                  aria-busy={isBusy}
                  onClick={run}
                  className="mt-auto"
                >
                  {t(action)}
                </BrandButton>
              </section>
            ),
          )}
        </div>
      </ModalBody>
    </ModalBackdrop>
  );
}
