/*
 * Tells that there is no such automation here and offers the way back to the list. The detail page
 * shows it for a 404 and also for an id that fails its backend check, in which case the automation
 * is not even requested.
 */
import { useTranslation } from "react-i18next";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { useAutomationListPath } from "#/hooks/factories/use-factories.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgExclamationCircle } from "#/icons/exclamation-circle.tsx";
import { getAutomationInterfaceCopy } from "#/manifests/automation-interface.ts";

export function AutomationNotFound() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The same hook gives the detail view its way back, so both lead to the same list.
  const listPath = useAutomationListPath();
  return (
    <MessageScreen
      testId="automation-not-found"
      icon={SvgExclamationCircle}
      title={t(I18nKey.AUTOMATIONS$DETAIL$NOT_FOUND_TITLE)}
      message={t(I18nKey.AUTOMATIONS$DETAIL$NOT_FOUND_MESSAGE)}
    >
      <BackNavButton to={listPath}>{getAutomationInterfaceCopy(t).detailBackLabel}</BackNavButton>
    </MessageScreen>
  );
}
