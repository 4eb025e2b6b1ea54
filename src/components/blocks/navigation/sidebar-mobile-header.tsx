/*
 * Draws the narrow window's top bar, with the menu button and, on some pages, a link back. Which
 * of the two forms appears follows from the current path alone, by way of `getMobileHeaderMode`.
 * The menu button reads the drawer's context, so this must be rendered inside
 * `SidebarMobileNavProvider`, or it throws.
 */
import { ChevronLeft } from "lucide-react";
import { useTranslation } from "react-i18next";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getMobileHeaderMode } from "#/utils/browser/mobile-header-mode.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { SidebarMobileMenuToggle } from "./sidebar-mobile-menu-toggle.tsx";

/** Stands above the pages of a narrow window that have no header of their own. */
export function SidebarMobileHeader() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // `backTo` and `backLabelKey` are read only after `mode` has been found to be "back".
  const header = getMobileHeaderMode(useNavigation().currentPath);
  // A wide window hides the bar by style alone, so it stays mounted there. The chevron is mirrored
  // for languages written from right to left, where back points the other way.
  return (
    <header
      aria-label={t(I18nKey.SIDEBAR$NAVIGATION_LABEL)}
      className="border-border-subtle flex h-12 shrink-0 items-center border-b px-2 md:hidden"
    >
      <SidebarMobileMenuToggle />
      {header.mode === "back" && (
        <NavigationLink
          to={header.backTo}
          data-testid="sidebar-mobile-back-button"
          aria-label={t(header.backLabelKey)}
          className={cn(formControlMutedIconButtonClassName, "size-10 rounded-lg")}
        >
          <ChevronLeft className="size-5 rtl:-scale-x-100" aria-hidden />
        </NavigationLink>
      )}
    </header>
  );
}
