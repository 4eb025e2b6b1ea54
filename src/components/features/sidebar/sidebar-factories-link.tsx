/*
 * Renders the link to the factories in three stages: a placeholder while support is unknown,
 * nothing if they aren't offered, else the link. Once known, the answer is remembered for the
 * backend, whether yes or no.
 */
import { Factory } from "lucide-react";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { SidebarNavLink } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useFactoriesSupport, useFactoryContext } from "#/hooks/factories/use-factories.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { hasAutomationInterface } from "#/manifests/automation-interface.ts";
import { FACTORIES_PATH } from "#/utils/automations/factory-paths.ts";
import { FactoriesRoom, rememberFactories } from "./factories-room.tsx";

/** Leads to the groups of automations, where the backend has them. */
export function SidebarFactoriesLink({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id: backendId } = useActiveBackend().backend;
  const factoryId = useFactoryContext();
  const { isLoading, isSupported } = useFactoriesSupport();
  const isOffered = isSupported && hasAutomationInterface();
  // Skips the loading phase, whose isOffered is no answer yet. It stands above the returns because
  // hooks must run on each render, and so it also records a no.
  useEffect(() => {
    if (!isLoading) rememberFactories(backendId, isOffered);
  }, [backendId, isLoading, isOffered]);

  if (isLoading) return <FactoriesRoom />;
  if (!isOffered) return null;
  // Inside a factory isActive is true; outside it is undefined rather than false, so
  // SidebarNavLink decides for itself.
  return (
    <SidebarNavLink
      to={FACTORIES_PATH}
      isActive={factoryId !== null || undefined}
      label={t(I18nKey.FACTORIES$NAV_LABEL)}
      icon={<Factory className="size-4.5 shrink-0" aria-hidden />}
      collapsed={collapsed}
    />
  );
}
