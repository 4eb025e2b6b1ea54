/*
 * Tells the user that the connection failed and for which of two reasons, and offers a reload of
 * the page as the retry. It takes no key itself and keeps no state.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/features/settings/brand-button.tsx";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgKey } from "#/icons/key.tsx";

/** The server that serves this page wants a session key, and has none from us or a wrong one. */
export default function ApiKeyEntryScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // With a key present, the message calls it invalid; without one, it asks for a key to be added.
  const hasKey = useActiveBackend().backend.apiKey !== "";
  return (
    <main data-testid="api-key-entry-screen" className="h-full">
      <MessageScreen
        icon={SvgKey}
        title={t(I18nKey.AUTH$CONNECTION_FAILED)}
        message={t(
          hasKey ? I18nKey.AUTH$INVALID_KEY : I18nKey.BACKEND$STATUS_DISCONNECTED_ADD_API_KEY,
        )}
      >
        <BrandButton variant="primary" type="button" onClick={() => window.location.reload()}>
          {t(I18nKey.BACKEND$AUTH_RETRY)}
        </BrandButton>
      </MessageScreen>
    </main>
  );
}
