/*
 * Renders the test button together with a tooltip that names the obstacle, if there is one. The
 * toolbar and the list of runs both use it, each with its own onTest.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { SetupActions } from "./use-setup-actions.ts";

/** Tries the automation out, or says what has to come first. */
export function TestButton({
  actions: { isBusy, testObstacle },
  variant,
  testId,
  onTest,
}: {
  actions: SetupActions;
  variant: "primary" | "secondary";
  testId?: string;
  onTest: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Being busy disables the button for real. An obstacle only sets aria-disabled, which doesn't
  // stop clicks, so the handler has to check for it again. In return the button can still be
  // hovered and focused, which the tooltip needs.
  return (
    <StyledTooltip
      content={testObstacle && t(testObstacle)}
      isDisabled={!testObstacle}
      placement="bottom"
      tooltipClassName="max-w-64"
    >
      <BrandButton
        testId={testId}
        type="button"
        variant={variant}
        isDisabled={isBusy}
        aria-busy={isBusy}
        // Disabled by the browser, it would tell nobody why.
        aria-disabled={testObstacle !== null}
        onClick={() => !testObstacle && onTest()}
        className="aria-disabled:cursor-not-allowed aria-disabled:opacity-30"
      >
        {t(I18nKey.AUTOMATION_SETUP$TEST)}
      </BrandButton>
    </StyledTooltip>
  );
}
