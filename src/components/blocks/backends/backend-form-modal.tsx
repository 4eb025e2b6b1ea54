import { useTranslation } from "react-i18next";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgServer } from "#/icons/server.tsx";

type BackendFormModalProps = {
  mode: "add";
  /** For analytics: where the form was opened. */
  source: "manage_backends_modal";
  hideCloseButton?: boolean;
  onClose: () => void;
};

/** Connects to a backend. The form is not built yet. */
export function BackendFormModal(_props: BackendFormModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <MessageScreen
      testId="add-backend-screen"
      icon={SvgServer}
      title={t(I18nKey.BACKEND$ADD_TITLE)}
      message={t(I18nKey.NAV$COMING_SOON)}
    />
  );
}
