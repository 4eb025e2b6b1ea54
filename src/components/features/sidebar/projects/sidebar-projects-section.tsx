/*
 * Shows the projects as a section of the sidebar, with a placeholder until the summaries are ready
 * and no section when there are none. On the side it remembers the count for the backend and loads
 * the project sidebar ahead of its use. The dialog is rendered next to the section and not inside
 * it, so it stays mounted when the last project goes or the list is folded.
 */
import { useEffect } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useProjectSummaries } from "#/hooks/projects/use-project-summaries.ts";
import { useProjectsNavStore } from "#/stores/projects-nav-store.ts";
import { LaterProjectSidebar } from "./later-project-sidebar.ts";
import { ProjectsRoom, projectsSectionClassName, rememberProjectCount } from "./projects-room.tsx";
import { SidebarProjectsHeader } from "./sidebar-projects-header.tsx";
import { SidebarProjectsList } from "./sidebar-projects-list.tsx";
import { useProjectDialog } from "./use-project-dialog.tsx";

/** The user's projects, while the sidebar is wide enough for their names. */
export function SidebarProjectsSection() {
  const { backend } = useActiveBackend();
  const { items, isLoaded, isReady } = useProjectSummaries();
  const isFolded = useProjectsNavStore(({ sectionCollapsed }) => sectionCollapsed);
  const { dialog, openDialog } = useProjectDialog();
  const count = items.length;
  // Waits for isLoaded, since a count taken earlier could replace the remembered one with a wrong
  // number.
  useEffect(() => {
    if (isLoaded) rememberProjectCount(backend.id, count);
  }, [isLoaded, backend.id, count]);

  // A click from being needed.
  const hasProjects = count > 0;
  // Depends on hasProjects rather than count, so going from 2 to 3 projects doesn't run it again.
  useEffect(() => {
    if (hasProjects) void LaterProjectSidebar.load().catch(() => {});
  }, [hasProjects]);

  if (!isReady) {
    return <ProjectsRoom place="section" knownCount={isLoaded ? count : undefined} />;
  }
  return (
    <>
      {hasProjects && (
        <section data-testid="sidebar-projects" className={projectsSectionClassName}>
          <div className="shrink-0 px-2.25">
            <SidebarProjectsHeader collapsible />
          </div>
          {!isFolded && (
            <div className="custom-scrollbar min-h-0 overflow-y-auto px-2.25">
              <SidebarProjectsList summaries={items} onOpenDialog={openDialog} />
            </div>
          )}
        </section>
      )}
      {dialog}
    </>
  );
}
