/*
 * Shows a message as an alert with a retry button below it, and holds that button busy while the
 * retry runs. Pressing the button goes through `retry`, which awaits the promise that the owner
 * returns from `onRetry`. The busy flag is the only state here. Whether the notice goes away is up
 * to the owner.
 */
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { extensionModuleEmptyStateClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";

type SettingsNoticeProps = {
  testId: string;
  text: ReactNode;
  /**
   * Must return a promise that lasts as long as the attempt, since the button stays busy until
   * then.
   */
  onRetry: () => Promise<unknown>;
};

/** Says why settings can't be shown or saved, and lets the user try again. */
export function SettingsNotice({ testId, text, onRetry }: SettingsNoticeProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isBusy, setIsBusy] = useState(false);

  async function retry() {
    // Set before the call, so that the button is already disabled while the request is under way.
    // `SettingsLoading` takes the notice off the page at this point, because its own handler
    // clears the overdue flag first.
    setIsBusy(true);
    await onRetry();
    setIsBusy(false);
  }

  return (
    <div
      role="alert"
      data-testid={testId}
      className={cn(
        extensionModuleEmptyStateClassName,
        "text-muted flex flex-col items-center gap-4 text-sm wrap-break-word",
      )}
    >
      <p className="max-w-prose">{text}</p>
      <BrandButton
        type="button"
        variant="secondary"
        testId={`${testId}-retry`}
        isDisabled={isBusy}
        aria-busy={isBusy}
        onClick={() => void retry()}
      >
        {t(I18nKey.BUTTON$RETRY)}
      </BrandButton>
    </div>
  );
}
