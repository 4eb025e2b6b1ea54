import { useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { resetBackendHealth } from "#/api/backend-health/health-store.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { BACKEND_HEALTH_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useConfig } from "#/hooks/settings/use-config.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgServer } from "#/icons/server.tsx";

type ManageBackendsModalProps = {
  onClose: () => void;
  /** Nothing else is on the page, since its backend can't be used. */
  recoveryMode: true;
};

/** Tells why the backend can't be used. It can't be changed here yet. */
export function ManageBackendsModal({ onClose }: ManageBackendsModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { backend } = useActiveBackend();
  const { error } = useConfig({ enabled: false });

  function tryAgain() {
    onClose();
    if (backend.kind !== "cloud") return;
    resetBackendHealth(backend.id);
    void queryClient.invalidateQueries({
      queryKey: BACKEND_HEALTH_QUERY_KEYS.forBackend(backend.id),
    });
  }

  return (
    <MessageScreen
      icon={SvgServer}
      title={t(I18nKey.BACKEND$HEALTH_FAILED_TITLE)}
      message={error?.message ?? t(I18nKey.BACKEND$STATUS_DISCONNECTED_CHECK_CLOUD_ACCESS)}
    >
      <BrandButton variant="primary" type="button" onClick={tryAgain}>
        {t(I18nKey.BACKEND$AUTH_RETRY)}
      </BrandButton>
    </MessageScreen>
  );
}
