import { Bot, ChevronLeft, House, Settings } from "lucide-react";
import { useTranslation } from "react-i18next";
import { SvgVelquinLogo } from "#/assets/branding/velquin-logo.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useNavigation } from "#/context/navigation-context.ts";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getMobileHeaderMode } from "#/utils/browser/mobile-header-mode.ts";
import { cn } from "#/utils/cn.ts";
import { RailBackendControl } from "./rail-backend-control.tsx";

/** The ways to the pages that exist. */
const LINKS = [
  { to: "/", labelKey: I18nKey.BUTTON$HOME, Icon: House },
  { to: "/agents", labelKey: I18nKey.SIDEBAR$AGENTS, Icon: Bot },
  { to: "/settings", labelKey: I18nKey.SIDEBAR$SETTINGS, Icon: Settings },
];

const ChecklistButton = createLaterComponent(
  async () => (await import("./checklist/checklist-button.tsx")).ChecklistButton,
);

/** The way through the app: a rail beside the page, or a bar above it where the window is narrow. */
export function Sidebar() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const header = getMobileHeaderMode(useNavigation().currentPath);
  const hasAgents = useUnifiedAgentProfilesAvailable();
  const links = LINKS.filter(({ to }) => to !== "/agents" || hasAgents);
  return (
    <nav
      aria-label={t(I18nKey.SIDEBAR$NAVIGATION_LABEL)}
      className="border-border-subtle flex h-12 shrink-0 items-center gap-2 border-b px-3 md:h-auto md:w-15 md:flex-col md:border-e md:border-b-0 md:px-0 md:py-4"
    >
      {header.mode === "back" && (
        <NavigationLink
          to={header.backTo}
          data-testid="sidebar-mobile-back-button"
          aria-label={t(header.backLabelKey)}
          className="text-muted hover:text-contrast p-2 md:hidden"
        >
          <ChevronLeft className="size-5 rtl:-scale-x-100" aria-hidden />
        </NavigationLink>
      )}
      <NavigationLink to="/" aria-label={t(I18nKey.BRANDING$VELQUIN_LOGO)} className="md:mb-4">
        <SvgVelquinLogo
          width={34}
          height={22}
          aria-hidden
          className="[&_path:not([fill=transparent])]:fill-contrast"
        />
      </NavigationLink>
      {links.map(({ to, labelKey, Icon }) => (
        <NavigationLink
          key={to}
          to={to}
          title={t(labelKey)}
          aria-label={t(labelKey)}
          className={({ isActive }) =>
            cn(
              "transition-control-shell text-muted hover:bg-interactive-hover-low hover:text-contrast flex size-9 items-center justify-center rounded-lg duration-75 motion-reduce:transition-none",
              isActive && "bg-surface-raised text-contrast",
            )
          }
        >
          <Icon className="size-4.5" aria-hidden />
        </NavigationLink>
      ))}
      <div className="ms-auto flex items-center gap-2 md:ms-0 md:mt-auto md:flex-col">
        <ChecklistButton />
        <RailBackendControl />
      </div>
    </nav>
  );
}
