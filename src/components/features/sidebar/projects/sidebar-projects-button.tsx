/*
 * Renders what stands in for the list of projects and picks it by early returns whose order
 * matters: a placeholder while the query is pending, the refusal if it failed, just the dialog if
 * a wide sidebar has projects, else a button. The button toggles the popover when there are
 * projects and starts a new project when there are none. The dialog's state is held here and not
 * in the popover, because the popover closes before the dialog opens.
 */
import { FolderKanban } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { sidebarRowClassName } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useProjects } from "#/hooks/projects/use-projects.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useProjectsNavStore } from "#/stores/projects-nav-store.ts";
import { cn } from "#/utils/cn.ts";
import { getRefusalMessage } from "#/utils/errors/api-error-message.ts";
import { ProjectsRoom } from "./projects-room.tsx";
import { useProjectDialog } from "./use-project-dialog.tsx";

const SidebarProjectsPopover = createLaterComponent(
  async () => (await import("./sidebar-projects-popover.tsx")).SidebarProjectsPopover,
);

/** Stands for the section of the projects where there is none: no projects yet, or no room for names. */
export function SidebarProjectsButton({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: projects, isPending, error } = useProjects();
  const openNewProject = useProjectsNavStore((store) => store.openNewProject);
  const [isOpen, setIsOpen] = useState(false);
  const { dialog, openDialog } = useProjectDialog();
  const buttonRef = useRef<HTMLButtonElement>(null);

  if (isPending && !collapsed) return <ProjectsRoom place="entry" />;
  // Else the projects would just be gone, and nothing would tell how to get them back.
  const refusal = getRefusalMessage(error);
  // Projects that are already there win over an error, so the alert needs all three: no data, a
  // wide sidebar and a message to show.
  if (!projects && !collapsed && refusal) {
    return (
      <p role="alert" className="text-muted px-2 py-1 text-xs wrap-anywhere">
        {refusal}
      </p>
    );
  }
  const hasProjects = projects !== undefined && projects.length > 0;
  // Three projects give a button when collapsed and only the dialog when wide; an empty list gives
  // a button in both cases. The dialog is returned even here, so one that is open survives the
  // widening of the sidebar.
  if (!projects || (hasProjects && !collapsed)) return dialog;

  const label = t(I18nKey.PROJECTS$TITLE);
  return (
    <>
      <StyledTooltip content={label} isDisabled={!collapsed || isOpen}>
        <button
          ref={buttonRef}
          type="button"
          data-testid="sidebar-projects-button"
          {...(hasProjects && { "aria-haspopup": "dialog", "aria-expanded": isOpen })}
          onClick={() => (hasProjects ? setIsOpen(!isOpen) : openNewProject())}
          className={cn(
            sidebarRowClassName,
            "cursor-pointer",
            isOpen && "bg-surface-raised text-contrast",
          )}
        >
          <FolderKanban className="size-4.5 shrink-0" aria-hidden />
          <span className={collapsed ? "sr-only" : "truncate"}>{label}</span>
        </button>
      </StyledTooltip>
      {isOpen && (
        <SidebarProjectsPopover
          buttonRef={buttonRef}
          onOpenDialog={openDialog}
          onClose={() => setIsOpen(false)}
        />
      )}
      {dialog}
    </>
  );
}
