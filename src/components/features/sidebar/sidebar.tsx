import type { ReactNode } from "react";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { BackendDialog } from "./backend-dialog.tsx";
import { useRememberCustomizeVisit } from "./checklist/customize-visit.ts";
import { DesktopSidebar } from "./desktop-sidebar.tsx";
import { useSidebarProjects } from "./projects/use-sidebar-projects.ts";

const SidebarMobileDrawer = createLaterComponent(
  async () => (await import("./sidebar-mobile-drawer.tsx")).SidebarMobileDrawer,
);

/**
 * The way through the app: a rail beside the page, or a drawer over it where the window is narrow.
 * The panel fills what the rail has left, and is there only while it can be seen.
 */
export function Sidebar({ panel }: { panel: ReactNode }) {
  const isNarrow = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  // Here, since the drawer rests while it is closed.
  const projects = useSidebarProjects();
  useRememberCustomizeVisit();
  const Place = isNarrow ? SidebarMobileDrawer : DesktopSidebar;
  return (
    <>
      <Place panel={panel} projects={projects} />
      <BackendDialog />
    </>
  );
}
