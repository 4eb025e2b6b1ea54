/*
 * Draws one project as a row: a link with name and badge, and over its end a button for more
 * options. A single state, menu, holds both whether the menu is open and how it was opened; the
 * contextmenu event sets it with a point, the button without one. The menu's code is loaded apart
 * from the row. Its entries either go to the board or ask the caller for a dialog, which therefore
 * lives outside the row and can outlast it.
 */
import type { Project } from "@velquin/agent-server-client";
import { FolderKanban } from "lucide-react";
import { memo, type MouseEvent, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { EllipsisButton } from "#/components/shared/buttons/ellipsis-button.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { moveThroughRow } from "#/components/shared/move-through-row.ts";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  hoverFadeOutClassName,
  hoverRevealActionClassName,
} from "#/utils/classes/hover-reveal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { projectEntryPath, projectPath } from "#/utils/projects/project-paths.ts";
import type { ProjectDialog } from "./use-project-dialog.tsx";
import { projectRowHeightClassName } from "./projects-room.tsx";

const SidebarProjectMenu = createLaterComponent(
  async () => (await import("./sidebar-project-menu.tsx")).SidebarProjectMenu,
);
/**
 * Runs when the pointer enters the button or focus reaches it, so that the code has a head start
 * on the click. Nobody awaits this promise, so without the catch a failed load would surface as an
 * unhandled rejection.
 */
const loadMenu = () => void SidebarProjectMenu.load().catch(() => {});

/**
 * The count wins over the working text: needsYou 2 with working true shows just the 2. With 0 and
 * false the component returns false, which React renders as nothing. Screen readers skip the bare
 * number and get the translated sentence instead.
 */
function Badge({ needsYou, working }: { needsYou: number; working: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (needsYou > 0) {
    return (
      <span className="bg-primary text-on-accent min-w-5 rounded-full px-1.5 text-center text-xs leading-5 font-medium tabular-nums">
        <span aria-hidden>{needsYou}</span>
        <span className="sr-only">{t(I18nKey.PROJECTS$NEEDS_YOU_COUNT, { count: needsYou })}</span>
      </span>
    );
  }
  return working && <span className="text-muted text-xs">{t(I18nKey.PROJECTS$GROUP_WORKING)}</span>;
}

type SidebarProjectRowProps = {
  project: Project;
  needsYou: number;
  working: boolean;
  /**
   * Runs on a click on the link and before the board opens. The popover passes its close here, the
   * section passes nothing.
   */
  onNavigate?: (() => void) | undefined;
  onOpenDialog: (dialog: ProjectDialog) => void;
};

/** Takes what it shows apart from the summary, in which something changes all the time. */
export const SidebarProjectRow = memo(function SidebarProjectRow({
  project,
  needsYou,
  working,
  onNavigate,
  onOpenDialog,
}: SidebarProjectRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const buttonRef = useRef<HTMLButtonElement>(null);
  const buttonId = useId();
  // Null while the menu is closed. The point also makes the menu's key, such as "40 90", so a
  // second right click elsewhere in the row mounts a fresh menu there instead of keeping the old
  // one.
  const [menu, setMenu] = useState<{
    /**
     * For the button this comes from the click's detail, which is 0 when the keyboard made the
     * click and 1 or more for a pointer.
     */
    isOpenedByKey: boolean;
    point?: { x: number; y: number };
  } | null>(null);
  const isMenuOpen = menu !== null;

  function openMenuAtPointer(event: MouseEvent) {
    // Keeps the browser's own context menu from opening as well.
    event.preventDefault();
    // Button 2 is the right mouse button, so a right click counts as opened by pointer; another
    // value, such as 0, counts as opened by key.
    setMenu({
      isOpenedByKey: event.button !== 2,
      point: { x: event.clientX, y: event.clientY },
    });
  }

  return (
    <li
      data-testid="sidebar-project"
      onKeyDown={moveThroughRow}
      onContextMenu={openMenuAtPointer}
      className={cn(
        "group text-text-secondary hover:bg-interactive-hover-low hover:text-contrast relative rounded-lg",
        isMenuOpen && "bg-surface-raised text-contrast",
      )}
    >
      <NavigationLink
        to={projectEntryPath(project)}
        title={project.name}
        onClick={onNavigate}
        className={cn(
          projectRowHeightClassName,
          "focus-visible:outline-focus flex items-center gap-2 rounded-lg px-2 text-sm focus-visible:outline-2 focus-visible:-outline-offset-2",
        )}
      >
        <FolderKanban className="size-4 shrink-0" aria-hidden />
        {/* As wide as its text, so that a name that runs from right to left begins where others do. */}
        <span className="flex min-w-0 flex-1">
          <span dir="auto" className="truncate">
            {project.name}
          </span>
        </span>
        <span
          className={cn(
            "flex min-w-5 shrink-0 justify-end pointer-coarse:w-5 pointer-coarse:overflow-hidden",
            hoverFadeOutClassName(isMenuOpen),
          )}
        >
          <Badge needsYou={needsYou} working={working} />
        </span>
      </NavigationLink>
      <div
        className={cn(
          "absolute inset-y-0 end-1.5 flex items-center",
          hoverRevealActionClassName(isMenuOpen),
        )}
      >
        <EllipsisButton
          ref={buttonRef}
          id={buttonId}
          tabIndex={-1}
          ariaLabel={t(I18nKey.COMMON$MORE_OPTIONS)}
          title={t(I18nKey.COMMON$MORE_OPTIONS)}
          aria-haspopup="menu"
          aria-expanded={isMenuOpen}
          onPointerEnter={loadMenu}
          onFocus={loadMenu}
          onClick={({ detail }) => setMenu(isMenuOpen ? null : { isOpenedByKey: detail === 0 })}
          className="relative pointer-coarse:after:absolute pointer-coarse:after:-inset-2.5"
        />
      </div>
      {menu && (
        <SidebarProjectMenu
          key={menu.point && `${menu.point.x} ${menu.point.y}`}
          buttonRef={buttonRef}
          buttonId={buttonId}
          point={menu.point}
          isOpenedByKey={menu.isOpenedByKey}
          onOpenBoard={() => {
            onNavigate?.();
            // The board is at projectPath, while the row's link goes to projectEntryPath, so the
            // two need not lead to the same page.
            navigate(projectPath(project.id));
          }}
          onRename={() => onOpenDialog({ project })}
          onDelete={() => onOpenDialog({ project, confirmingDelete: true })}
          onClose={() => setMenu(null)}
        />
      )}
    </li>
  );
});
