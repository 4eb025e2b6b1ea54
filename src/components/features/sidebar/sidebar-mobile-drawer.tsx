/*
 * Slides the sidebar rail over the page as a modal dialog, with a backdrop behind it. The outer
 * component decides whether the drawer is absent, visible or resting, and the inner one draws it
 * and closes it on Escape, on the close button or on a click beside it. Both read the open state
 * from the same hook, so opening and closing do not pass through props.
 */
import { X } from "lucide-react";
import { Activity, type ReactNode, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useSidebarMobileNav } from "#/components/blocks/navigation/sidebar-mobile-nav.tsx";
import { useModalFocus } from "#/components/shared/modals/use-modal-focus.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { SidebarProjects } from "./projects/use-sidebar-projects.ts";
import { SidebarRail } from "./sidebar-rail.tsx";

/** As long as the transitions below. */
const MOBILE_DRAWER_TRANSITION_MS = 250;

type DrawerProps = { panel: ReactNode; projects: SidebarProjects };

function Drawer({ panel, projects }: DrawerProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isOpen, close } = useSidebarMobileNav();
  const { rootRef, ...focusHandlers } = useModalFocus({ elevated: false });
  // Gets the open state as well, because the drawer stays mounted while it slides out and Escape
  // has nothing left to close by then.
  useCloseOnEscape(isOpen, close);
  return (
    <>
      <div
        aria-hidden
        data-testid="sidebar-mobile-backdrop"
        onClick={close}
        className={cn(
          "fixed inset-0 z-45 bg-black/50 transition-opacity duration-250 ease-in-out motion-reduce:transition-none starting:opacity-0",
          !isOpen && "pointer-events-none opacity-0",
        )}
      />
      <div
        {...focusHandlers}
        ref={rootRef}
        role="dialog"
        aria-modal={isOpen}
        aria-label={t(I18nKey.SIDEBAR$NAVIGATION_LABEL)}
        data-testid="sidebar-mobile-drawer"
        tabIndex={-1}
        // While it slides out, the page has the focus already.
        inert={!isOpen}
        className={cn(
          "bg-tavrel-base fixed inset-y-0 start-0 z-45 w-[min(300px,85vw)] pt-(--app-inset-top) pb-[env(safe-area-inset-bottom,0px)] shadow-xl outline-none",
          "transition-transform duration-250 ease-in-out motion-reduce:transition-none starting:-translate-x-full starting:rtl:translate-x-full",
          !isOpen && "-translate-x-full rtl:translate-x-full",
        )}
      >
        <SidebarRail
          panel={panel}
          projects={projects}
          headerButton={
            <button
              type="button"
              data-testid="sidebar-mobile-drawer-close"
              aria-label={t(I18nKey.SIDEBAR$CLOSE_MENU)}
              onClick={close}
              className={cn(
                formControlMutedIconButtonClassName,
                "absolute end-2.25 size-10 rounded-lg",
              )}
            >
              <X className="size-5" aria-hidden />
            </button>
          }
        />
      </div>
    </>
  );
}

/** The sidebar of a narrow window, which slides in over the page. */
export function SidebarMobileDrawer(props: DrawerProps) {
  const { isOpen } = useSidebarMobileNav();
  /** Null until it has been opened for the first time. */
  const [isShown, setIsShown] = useState(isOpen || null);
  // Set while rendering, so the drawer is there in the very pass that opens it; an effect would
  // commit once without it. The check of isShown keeps this from repeating.
  if (isOpen && !isShown) setIsShown(true);
  useEffect(() => {
    // Null counts as not shown, so a drawer that was never opened starts no timer.
    if (isOpen || !isShown) return;
    // Sets false rather than null after 250 ms, when the slide has ended, so the drawer is hidden
    // but not unmounted. If it is opened again after 100 ms, the cleanup cancels the timer, which
    // would otherwise hide an open drawer.
    const timer = setTimeout(setIsShown, MOBILE_DRAWER_TRANSITION_MS, false);
    return () => clearTimeout(timer);
  }, [isOpen, isShown]);
  // Only before the first opening; afterwards the state changes between true and false.
  if (isShown === null) return null;
  // Rests once it has slid out, and is then found as it was left.
  return (
    <Activity mode={isShown ? "visible" : "hidden"}>
      <Drawer {...props} />
    </Activity>
  );
}
