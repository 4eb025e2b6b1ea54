/*
 * Shows the details of one catalogue entry in a modal and offers the single action that fits it.
 * The entry supplies the text, pills and warnings, while the caller's `action` supplies the
 * button's label, its busy and blocked states and what it does. The panel does not close itself
 * after the main button: it hands `onClose` to `action.run`, which decides when to call it.
 * Cancel, the close button and the backdrop get `onClose` directly.
 */
import { useTranslation } from "react-i18next";
import { SkillCardPillRow } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { hideAddressSecrets } from "#/utils/extensions/hide-address-secrets.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";
import type { EntryAction } from "./entry-actions.ts";
import { EntryLogo } from "./entry-logo.tsx";
import { useEntryOrigin } from "./use-entry-origin.ts";
import { useEntryPills } from "./use-entry-pills.tsx";

/**
 * `action` has to be built again as installations start and end, since the panel keeps no busy
 * state of its own and shows what it is given.
 */
type EntryPanelProps = { entry: CatalogueEntry; action: EntryAction; onClose: () => void };

/** Tells what an entry is and whose, before the user installs it. */
export function EntryPanel({ entry, action, onClose }: EntryPanelProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { title, description, install_source, install_state, installed_from } = entry;
  // Either one disables the main button. Being busy also adds the spinner, whereas a blocked entry
  // gets its reason, a translation key, spelled out as a warning above the buttons.
  const { isBusy, blockedReason } = action;
  // The prefix keeps the test ids of these pills apart from those of the same entry shown
  // elsewhere.
  const pills = useEntryPills(entry, "marketplace-panel");
  const origin = useEntryOrigin(entry);
  // Missing parts are dropped before joining, so "acme/tools" with the folder "market" gives
  // "acme/tools · market", and without a folder just "acme/tools". With neither, the string is
  // empty and the paragraph is left out. The text is still raw here: `hideAddressSecrets` is
  // applied where it is rendered, and any further use has to do the same.
  const source = [install_source?.source, install_source?.repo_path].filter(Boolean).join(" · ");
  const warningClassName = "text-warning-soft-foreground text-sm wrap-anywhere";
  return (
    <ModalBackdrop aria-label={title} onClose={onClose}>
      <ModalBody
        testID="marketplace-entry-panel"
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative items-stretch gap-5")}
      >
        <div className="flex items-start gap-3 pe-8">
          <EntryLogo entry={entry} />
          <div className="flex min-w-0 flex-col gap-1 wrap-anywhere">
            <h2 className={modalTitleClassName}>{title}</h2>
            <p className="text-muted text-sm">{origin}</p>
          </div>
        </div>
        {description && (
          <p dir="auto" className="text-modal-description text-sm wrap-anywhere">
            {description}
          </p>
        )}
        <SkillCardPillRow pills={pills} testId="marketplace-panel-pills" />
        {source && (
          <p data-testid="marketplace-panel-source" className="text-muted text-xs wrap-anywhere">
            {t(I18nKey.MARKETPLACES$ENTRY_SOURCE, { source: hideAddressSecrets(source) })}
          </p>
        )}
        {install_state === "other_source" && (
          <p data-testid="marketplace-panel-other-source" className={warningClassName}>
            {t(I18nKey.MARKETPLACES$INSTALLED_FROM_OTHER, {
              source: hideAddressSecrets(installed_from ?? ""),
            })}
          </p>
        )}
        {blockedReason && (
          <p data-testid="marketplace-panel-blocked" className={warningClassName}>
            {t(blockedReason)}
          </p>
        )}
        <div className="flex flex-wrap justify-end gap-2">
          <BrandButton
            type="button"
            variant="secondary"
            testId="marketplace-entry-panel-dismiss"
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="primary"
            testId="marketplace-entry-panel-action"
            isDisabled={isBusy || blockedReason !== undefined}
            aria-busy={isBusy}
            startContent={isBusy && <LoadingSpinner size="small" />}
            onClick={() => action.run(onClose)}
          >
            {t(action.label)}
          </BrandButton>
        </div>
        <ModalCloseButton testId="marketplace-entry-panel-close" onClose={onClose} />
      </ModalBody>
    </ModalBackdrop>
  );
}
