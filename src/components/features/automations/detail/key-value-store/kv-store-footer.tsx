/*
 * Shows below the entries how many changes are pending, why a save failed, and the buttons that
 * fit the moment. Normally these are discard and save; once the user tries to close with changes,
 * they give way to a question with stay and leave. It decides nothing about the data itself, since
 * the counts and the callbacks come from the dialog.
 */
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

/**
 * Statuses with a message of their own; the others, and errors without a status, get the general
 * one.
 */
const ERROR_KEYS: Partial<Record<number, I18nKey>> = {
  409: I18nKey.AUTOMATIONS$DETAIL$KV_CONFLICT,
  413: I18nKey.AUTOMATIONS$DETAIL$KV_TOO_LARGE,
};

type KvStoreFooterProps = {
  /**
   * Includes invalid drafts, so it can be above 0 while canSave is false.
   */
  changedCount: number;
  canSave: boolean;
  isSaving: boolean;
  error: unknown;
  /** The user wants to close the dialog, and has changes that would get lost. */
  isLeaving: boolean;
  onSave: () => void;
  /**
   * Empties the drafts and leaves the dialog open, while onLeave closes it. Both buttons carry the
   * same label, but they are not shown together.
   */
  onDiscard: () => void;
  /**
   * Offered after a 409 only: repeating the save would send the same outdated version, so the
   * entries must be read anew, at the cost of the drafts.
   */
  onReload: () => void;
  onStay: () => void;
  onLeave: () => void;
};

/** How the user's changes stand, and what he can do with them. */
export function KvStoreFooter({
  changedCount,
  canSave,
  isSaving,
  error,
  isLeaving,
  onSave,
  onDiscard,
  onReload,
  onStay,
  onLeave,
}: KvStoreFooterProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const stayButtonRef = useRef<HTMLButtonElement>(null);
  // The question may be far from the field in which Escape was pressed.
  useEffect(() => {
    // The stay button exists only while the question is shown; effects run after the DOM is
    // updated, so the ref is set by then. Focusing this one means that a hasty Enter keeps the
    // changes.
    if (isLeaving) stayButtonRef.current?.focus();
  }, [isLeaving]);
  const errorStatus = getHttpStatus(error);

  // The question takes precedence over the count, as both use the same line.
  function describeState(): string | null {
    if (isLeaving) return t(I18nKey.AUTOMATIONS$DETAIL$KV_DISCARD_PROMPT);
    if (changedCount === 0) return null;
    return t(I18nKey.AUTOMATIONS$DETAIL$KV_CHANGED, { count: changedCount });
  }

  // The status paragraph is rendered even when its text is null, because screen readers announce
  // changes within a live region that is already there. An error without a status is looked up as
  // 0, which has no entry, and so gets the general message.
  return (
    <footer className="border-border-subtle flex flex-col gap-3 border-t pt-4 text-sm">
      {error != null && (
        <div role="alert" className="flex flex-wrap items-center justify-between gap-3">
          <p className="text-status-error min-w-0 flex-1 basis-60">
            {t(ERROR_KEYS[errorStatus ?? 0] ?? I18nKey.AUTOMATIONS$DETAIL$KV_SAVE_ERROR)}
          </p>
          {errorStatus === 409 && (
            <BrandButton type="button" variant="secondary" onClick={onReload}>
              {t(I18nKey.AUTOMATIONS$DETAIL$KV_RELOAD)}
            </BrandButton>
          )}
        </div>
      )}
      <div className="flex flex-wrap items-center justify-end gap-2">
        <p role="status" className="text-muted me-auto">
          {describeState()}
        </p>
        {isLeaving ? (
          <>
            <BrandButton ref={stayButtonRef} type="button" variant="secondary" onClick={onStay}>
              {t(I18nKey.AUTOMATIONS$DETAIL$KV_KEEP_EDITING)}
            </BrandButton>
            <BrandButton type="button" variant="danger" onClick={onLeave}>
              {t(I18nKey.AUTOMATIONS$DETAIL$KV_DISCARD)}
            </BrandButton>
          </>
        ) : (
          <>
            <BrandButton
              type="button"
              variant="secondary"
              isDisabled={changedCount === 0 || isSaving}
              onClick={onDiscard}
            >
              {t(I18nKey.AUTOMATIONS$DETAIL$KV_DISCARD)}
            </BrandButton>
            <BrandButton
              type="button"
              variant="primary"
              isDisabled={!canSave || isSaving}
              aria-busy={isSaving}
              onClick={onSave}
            >
              {t(I18nKey.BUTTON$SAVE)}
            </BrandButton>
          </>
        )}
      </div>
    </footer>
  );
}
