/*
 * Fills the shared message screen with an icon, a translated title and text, and a button that
 * leads to "/"; it takes no props and keeps no state of its own.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { SvgExclamationCircle } from "#/icons/exclamation-circle.tsx";
import { BackNavButton } from "./buttons/back-nav-button.tsx";
import { MessageScreen } from "./message-screen.tsx";

export function NotFoundScreen() {
  const { t } = useTranslation();
  return (
    <MessageScreen
      testId="not-found-screen"
      icon={SvgExclamationCircle}
      title={t(I18nKey.NOT_FOUND$TITLE)}
      message={t(I18nKey.NOT_FOUND$MESSAGE)}
    >
      <BackNavButton to="/" testId="not-found-home-link">
        {t(I18nKey.BUTTON$HOME)}
      </BackNavButton>
    </MessageScreen>
  );
}
