/*
 * Lays out the sidebar beside the page, either at a width that the user drags or as a narrow rail
 * of icons. The collapsed state lives in the sidebar store and the dragged width in a resize hook;
 * both meet in one CSS width that sizes the nav and its inner box alike. In the collapsed rail the
 * toggle button lies over the logo and stays hidden until the pointer enters or the button gets
 * visible focus. Right after a collapse it is held back for a moment longer.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { ResizeSeparator } from "#/components/shared/resize-separator.tsx";
import { useResizableWidth } from "#/hooks/page/use-resizable-width.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useSidebarStore } from "#/stores/sidebar-store.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { SidebarProjects } from "./projects/use-sidebar-projects.ts";
import { SidebarRail } from "./sidebar-rail.tsx";

const SIDEBAR_WIDTH_STORAGE_KEY = "velquin-sidebar-width";
const WIDTHS = { defaultWidth: 300, minWidth: 240, maxWidth: 560 };
const COLLAPSED_WIDTH = "3.75rem";

/** A pointer that has just pressed "collapse" still lies where "expand" would appear. */
const EXPAND_BUTTON_DELAY_MS = 250;

/**
 * A click on or inside one of these belongs to the control and doesn't expand the collapsed rail
 * as well.
 */
const CONTROLS = "a, button, input, textarea, select, [role=button], [role=link]";

/** Whether the pointer has come to the collapsed rail, and not only stayed there from before. */
function useIsPointedAt() {
  const [isPointedAt, setIsPointedAt] = useState(false);
  const [isFresh, setIsFresh] = useState(false);
  // Ends the fresh phase 250 ms after a collapse. The cleanup stops the timer if the sidebar
  // unmounts before that.
  useEffect(() => {
    if (!isFresh) return;
    const timer = setTimeout(setIsFresh, EXPAND_BUTTON_DELAY_MS, false);
    return () => clearTimeout(timer);
  }, [isFresh]);
  // A pointer that comes in 100 ms after the collapse is recorded at once but counts only from 250
  // ms on.
  return {
    isPointedAt: isPointedAt && !isFresh,
    setIsPointedAt,
    // Forgets the pointer too, not only starts the delay: one that merely rests on the rail fires
    // no new enter event, so it has to leave and return before the button appears.
    startAnew: () => {
      setIsPointedAt(false);
      setIsFresh(true);
    },
  };
}

/** The sidebar beside the page, which the user can widen, or reduce to its icons. */
export function DesktopSidebar({
  panel,
  projects,
}: {
  panel: ReactNode;
  projects: SidebarProjects;
}) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { collapsed, setCollapsed } = useSidebarStore();
  const { isPointedAt, setIsPointedAt, startAnew } = useIsPointedAt();
  const railRef = useRef<HTMLElement>(null);
  // The resize hook and the separator need the same edge, or dragging and the handle would
  // disagree in right-to-left languages.
  const edge = i18n.dir(i18n.language) === "rtl" ? "right" : "left";
  const { drawerWidth, isDragging, handleMouseDown, resize } = useResizableWidth({
    ...WIDTHS,
    containerRef: railRef,
    storageKey: SIDEBAR_WIDTH_STORAGE_KEY,
    enabled: !collapsed,
    edge,
  });
  // The 40vw bound wins in small windows: a drawerWidth of 560 is drawn 400px wide when the window
  // has 1000px.
  const width = collapsed ? COLLAPSED_WIDTH : `min(${drawerWidth}px, 40vw)`;

  function toggle() {
    // Needed for collapsing alone, as the expanded sidebar shows the button wherever the pointer
    // is.
    if (!collapsed) startAnew();
    setCollapsed(!collapsed);
  }

  function expandFromEmptyPlace({ target, currentTarget }: MouseEvent) {
    // A dialog that the rail has opened lies elsewhere in the page, but its clicks come by here.
    const isInRail = target instanceof Element && currentTarget.contains(target);
    // closest() climbs from the clicked element, so an icon within a link counts as that link. It
    // also leaves out the toggle button, whose click bubbles up to here after toggle has run.
    if (collapsed && isInRail && !target.closest(CONTROLS)) setCollapsed(false);
  }

  const toggleLabel = t(collapsed ? I18nKey.SIDEBAR$EXPAND : I18nKey.SIDEBAR$COLLAPSE);
  const ToggleIcon = collapsed ? ChevronRight : ChevronLeft;
  return (
    <nav
      ref={railRef}
      aria-label={t(I18nKey.SIDEBAR$NAVIGATION_LABEL)}
      data-collapsed={collapsed}
      onClick={expandFromEmptyPlace}
      onPointerEnter={() => setIsPointedAt(true)}
      onPointerLeave={() => setIsPointedAt(false)}
      style={{ width, minWidth: width }}
      className={cn(
        "border-border-subtle flex shrink-0 border-e",
        !isDragging &&
          "transition-sidebar-width duration-200 ease-out motion-reduce:transition-none",
      )}
    >
      {/* Has its final width from the start, so that nothing wraps anew while the rail grows. */}
      <div className={cn("min-w-0 flex-1", !collapsed && "overflow-x-clip")}>
        <div className="h-full" style={{ width: `calc(${width} - 1px)` }}>
          <SidebarRail
            collapsed={collapsed}
            panel={panel}
            projects={projects}
            headerButton={
              <button
                type="button"
                data-testid="sidebar-collapse-toggle"
                aria-pressed={collapsed}
                aria-label={toggleLabel}
                title={toggleLabel}
                onClick={toggle}
                className={cn(
                  formControlMutedIconButtonClassName,
                  "absolute size-9 rounded-lg",
                  collapsed ? "bg-tavrel-base start-3" : "end-2.25",
                  // It lies over the logo.
                  collapsed &&
                    !isPointedAt &&
                    "pointer-events-none opacity-0 focus-visible:opacity-100",
                )}
              >
                <ToggleIcon className="size-4.5 rtl:-scale-x-100" aria-hidden />
              </button>
            }
          />
        </div>
      </div>
      {!collapsed && (
        <ResizeSeparator
          testId="sidebar-resize-handle"
          label={t(I18nKey.SIDEBAR$NAVIGATION_LABEL)}
          edge={edge}
          width={drawerWidth}
          minWidth={WIDTHS.minWidth}
          maxWidth={WIDTHS.maxWidth}
          keyStep={20}
          isDragging={isDragging}
          onMouseDown={handleMouseDown}
          onResize={resize}
        />
      )}
    </nav>
  );
}
