import { Bot, Plus } from "lucide-react";
import { Activity, type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { SidebarNavLink } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { CommandMenuTrigger } from "./command-menu-trigger.tsx";
import { SidebarLogoLink } from "./sidebar-logo-link.tsx";
import { SidebarRailFootPlaceholder } from "./sidebar-rail-foot-placeholder.tsx";

/** Its lists and dialogs are large, and every page has it. */
const SidebarRailFoot = createLaterComponent(
  async () => (await import("./sidebar-rail-foot.tsx")).SidebarRailFoot,
);

type SidebarRailProps = {
  /** Shows only icons, each at the place that it has beside its label. */
  collapsed?: boolean;
  /** Stands beside the logo. */
  headerButton: ReactNode;
  panel: ReactNode;
};

/** What the sidebar shows, wherever it stands. */
export function SidebarRail({ collapsed = false, headerButton, panel }: SidebarRailProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [hasPanel, setHasPanel] = useState(!collapsed);
  if (!collapsed && !hasPanel) setHasPanel(true);
  const hasAgents = useUnifiedAgentProfilesAvailable();
  return (
    <div className="flex h-full flex-col">
      <div className="relative flex h-14 shrink-0 items-center px-3.25">
        <SidebarLogoLink />
        {headerButton}
      </div>
      <div className="flex shrink-0 flex-col gap-0.5 px-2.25">
        <CommandMenuTrigger collapsed={collapsed} />
        <SidebarNavLink
          to="/conversations"
          end
          label={t(I18nKey.SIDEBAR$NEW_CHAT)}
          icon={<Plus className="size-4.5 shrink-0" aria-hidden />}
          collapsed={collapsed}
        />
        {hasAgents && (
          <SidebarNavLink
            to="/agents"
            label={t(I18nKey.SIDEBAR$AGENTS)}
            icon={<Bot className="size-4.5 shrink-0" aria-hidden />}
            collapsed={collapsed}
          />
        )}
      </div>
      {/* In a low window the checklist below gives way before it. */}
      <div className="mt-3 min-h-40 flex-1">
        {/* Rests while nobody sees it, and is then found as it was left. */}
        {hasPanel && <Activity mode={collapsed ? "hidden" : "visible"}>{panel}</Activity>}
      </div>
      <div className="flex min-h-0 flex-col px-2.25 pb-3">
        <SidebarRailFoot
          collapsed={collapsed}
          fallback={<SidebarRailFootPlaceholder collapsed={collapsed} />}
        />
      </div>
    </div>
  );
}
