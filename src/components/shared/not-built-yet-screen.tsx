import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { SvgTools } from "#/icons/tools.tsx";
import { MessageScreen } from "./message-screen.tsx";

/** Stands where a page will be, as long as nobody has built it. */
export function NotBuiltYetScreen() {
  const { t } = useTranslation();
  return (
    <MessageScreen
      testId="not-built-yet-screen"
      icon={SvgTools}
      title={t(I18nKey.NAV$COMING_SOON)}
    />
  );
}
