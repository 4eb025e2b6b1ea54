/*
 * Renders the button that opens and closes the sidebar drawer, whose state lives in
 * `SidebarMobileNavProvider`.
 */
import { Menu } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { useSidebarMobileNav } from "./sidebar-mobile-nav.tsx";

/** Opens the sidebar as a drawer. A wide window shows the sidebar itself. */
export function SidebarMobileMenuToggle() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The provider focuses whatever `toggleRef` holds when the drawer closes and the focus would
  // otherwise be lost. Without the ref on this button, a keyboard user would be left at no
  // element. It holds one button at a time.
  const { isOpen, toggle, toggleRef } = useSidebarMobileNav();
  return (
    <button
      ref={toggleRef}
      type="button"
      data-testid="sidebar-mobile-menu-toggle"
      aria-expanded={isOpen}
      aria-label={t(isOpen ? I18nKey.SIDEBAR$CLOSE_MENU : I18nKey.SIDEBAR$OPEN_MENU)}
      onClick={toggle}
      className={cn(formControlMutedIconButtonClassName, "size-10 shrink-0 rounded-lg md:hidden")}
    >
      <Menu className="size-5" aria-hidden />
    </button>
  );
}
