/*
 * Renders a button that starts a check and shows that one is running. It holds no state:
 * isChecking from the caller disables it, marks it as busy and spins the icon, which stands still
 * for users who prefer reduced motion.
 */
import { RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

export function CheckForUpdatesButton({
  isChecking,
  onClick,
  testId,
}: {
  isChecking: boolean;
  onClick: () => void;
  testId?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <BrandButton
      variant="secondary"
      type="button"
      testId={testId}
      isDisabled={isChecking}
      aria-busy={isChecking}
      onClick={onClick}
      className="w-full"
      startContent={
        <RefreshCw
          aria-hidden
          className={cn("size-4", isChecking && "animate-spin motion-reduce:animate-none")}
        />
      }
    >
      {t(I18nKey.SETTINGS$VERSION_CHECK_FOR_UPDATES)}
    </BrandButton>
  );
}
