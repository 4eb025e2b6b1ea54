/*
 * Guards the routes nested below it. If the active backend offers automations, the matching child
 * route renders through the outlet; otherwise a screen with an explanation takes its place, so no
 * child page mounts and none of its hooks run.
 */
import { Zap } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Outlet } from "react-router";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** All pages about automations, where the backend has any. */
export function WithAutomations() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (offers(useActiveBackend().backend, "automations")) return <Outlet />;
  return (
    <MessageScreen
      testId="no-automations"
      icon={Zap}
      title={t(I18nKey.AUTOMATIONS$BACKEND_UNAVAILABLE_TITLE)}
      message={t(I18nKey.AUTOMATIONS$NOT_ON_HOSTED_AGENTS)}
    />
  );
}
