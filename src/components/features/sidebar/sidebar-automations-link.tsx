/*
 * Renders the link to the list of automations with a pin button for the same route, or nothing
 * when hasAutomationInterface is false. That check comes after the hooks, since React needs them
 * called in the same order on each render.
 */
import { Workflow } from "lucide-react";
import { useTranslation } from "react-i18next";
import { SidebarNavLink } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { useFactoriesSupport, useFactoryContext } from "#/hooks/factories/use-factories.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  getAutomationInterfaceCopy,
  hasAutomationInterface,
} from "#/manifests/automation-interface.ts";
import { automationListPath } from "#/manifests/automation-routes.ts";
import { PinHomeButton } from "./pin-home-button.tsx";

/** Leads to the automations, in builds that have pages for them. */
export function SidebarAutomationsLink({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Whoever works in a factory is at the entry of the factories.
  const factoryId = useFactoryContext();
  // An open factory forces isActive to false, but only if factories are supported. Otherwise it is
  // undefined, which leaves the choice to SidebarNavLink.
  const { isSupported } = useFactoriesSupport();
  if (!hasAutomationInterface()) return null;
  return (
    <SidebarNavLink
      to={automationListPath()}
      label={getAutomationInterfaceCopy(t).sidebarLabel}
      icon={<Workflow className="size-4.5 shrink-0" aria-hidden />}
      isActive={factoryId !== null && isSupported ? false : undefined}
      collapsed={collapsed}
      action={<PinHomeButton route={automationListPath()} />}
    />
  );
}
