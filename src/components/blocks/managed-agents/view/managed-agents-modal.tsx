/*
 * Puts the managed agents view into a wide modal with a close button. The same onClose serves the
 * backdrop, the button and the view's onDone, so entering a session also closes the modal. Going
 * back is a separate path: onBack is handed to the view, whose back button calls it.
 */
import { useTranslation } from "react-i18next";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { ManagedAgentsView } from "./managed-agents-view.tsx";

/**
 * Both are required, since the modal holds no open state of its own.
 */
type ManagedAgentsModalProps = { onBack: () => void; onClose: () => void };

/** The hosted agents, in place of the list of backends. */
export function ManagedAgentsModal({ onBack, onClose }: ManagedAgentsModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ModalBackdrop aria-label={t(I18nKey.DO_AGENTS$TITLE)} onClose={onClose}>
      <ModalBody
        testID="managed-agents-modal"
        width="xl"
        className={cn(
          MODAL_MAX_WIDTH_VIEWPORT,
          "relative h-[90dvh] items-stretch gap-4 overflow-y-auto *:shrink-0 sm:*:shrink",
        )}
      >
        <ManagedAgentsView onBack={onBack} onDone={onClose} />
        <ModalCloseButton onClose={onClose} />
      </ModalBody>
    </ModalBackdrop>
  );
}
