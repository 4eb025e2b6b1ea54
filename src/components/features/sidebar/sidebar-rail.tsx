/*
 * Lays out the sidebar from top to bottom: logo and header button, links, projects, panel and
 * foot. An open project replaces the general links by a way back and the panel by the project's
 * own sidebar, while the collapsed form reduces the links to icons and leaves out what needs
 * width. Larger parts are loaded later, and fallbacks keep the room of several of them until then.
 * The offer of projects has three states here: true shows the real parts, null only holds their
 * room, and any other value shows neither.
 */
import { Blocks, ChevronLeft, Plus } from "lucide-react";
import { Activity, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { SidebarNavLink } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useHasBeen } from "#/hooks/page/use-has-been.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgAgent } from "#/icons/agent.tsx";
import { useExtensionPagesStore } from "#/stores/extension-pages-store.ts";
import { useProjectsNavStore } from "#/stores/projects-nav-store.ts";
import { CommandMenuTrigger } from "./command-menu-trigger.tsx";
import { FactoriesRoom } from "./factories-room.tsx";
import { SidebarPanel } from "./managed-agents/sidebar-panel.tsx";
import { LaterProjectSidebar } from "./projects/later-project-sidebar.ts";
import { ProjectsRoom } from "./projects/projects-room.tsx";
import type { SidebarProjects } from "./projects/use-sidebar-projects.ts";
import { SidebarLogoLink } from "./sidebar-logo-link.tsx";
import { SidebarRailFootPlaceholder } from "./sidebar-rail-foot-placeholder.tsx";

/** Its lists and dialogs are large, and every page has it. */
const SidebarRailFoot = createLaterComponent(
  async () => (await import("./sidebar-rail-foot.tsx")).SidebarRailFoot,
);

/** Most people see it when they point at the row. */
const PinHomeButton = createLaterComponent(
  async () => (await import("./pin-home-button.tsx")).PinHomeButton,
);

// Its name comes from the catalogue of automations, which no page waits for.
const SidebarAutomationsLink = createLaterComponent(
  async () => (await import("./sidebar-automations-link.tsx")).SidebarAutomationsLink,
);

/**
 * Loaded apart from the rail like its neighbours; FactoriesRoom stands in its place until then.
 */
const SidebarFactoriesLink = createLaterComponent(
  async () => (await import("./sidebar-factories-link.tsx")).SidebarFactoriesLink,
);

// Most people have no apps.
const SidebarExtensionPages = createLaterComponent(
  async () => (await import("./sidebar-extension-pages.tsx")).SidebarExtensionPages,
);

// Nobody loads the projects' code who has none switched on.
const SidebarProjectsButton = createLaterComponent(
  async () => (await import("./projects/sidebar-projects-button.tsx")).SidebarProjectsButton,
);
const SidebarProjectsSection = createLaterComponent(
  async () => (await import("./projects/sidebar-projects-section.tsx")).SidebarProjectsSection,
);

type SidebarRailProps = {
  /** Shows only icons, each at the place that it has beside its label. */
  collapsed?: boolean;
  /** Stands beside the logo. */
  headerButton: ReactNode;
  /**
   * Stays mounted but hidden while a project is open or the rail is collapsed, once it has been
   * shown.
   */
  panel: ReactNode;
  /**
   * Tells which project is open, if one is, and whether projects are offered; the caller reads it
   * once and hands it down.
   */
  projects: SidebarProjects;
};

/** The pages that belong to "Customize". */
const CUSTOMIZE_PATH = /^\/(customize|marketplace|mcp|skills|plugins|apps)(\/|$)/;

type NavigationProps = { collapsed: boolean; projects: SidebarProjects };

/** The way out of a project. */
function BackLink({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Leads to the path that the store holds as lying outside the project, so leaving does not end
  // at one fixed page.
  return (
    <SidebarNavLink
      to={useProjectsNavStore(({ pathOutsideProject }) => pathOutsideProject)}
      end
      testId="leave-project"
      label={t(I18nKey.PROJECTS$BACK)}
      icon={<ChevronLeft className="size-4.5 shrink-0 rtl:-scale-x-100" aria-hidden />}
      collapsed={collapsed}
    />
  );
}

/**
 * The row for "Customize" is marked by CUSTOMIZE_PATH instead of its own address, since several
 * paths belong to it. The name must be followed by a slash or the end: "/skills/abc" marks the
 * row, "/skillset" does not.
 */
function Navigation({ collapsed, projects }: NavigationProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const hasAgents = useUnifiedAgentProfilesAvailable();
  // Selects a boolean instead of the list, so a change in the number of pages renders the links
  // again only when it goes from none to some or back.
  const hasExtensionPages = useExtensionPagesStore(({ pages }) => pages.length > 0);
  // Serves two moments in a row: alone while it is unknown whether projects are offered, then as
  // the button's fallback while its code loads, so the rows below stay where they are. It is false
  // in the collapsed rail, which therefore gets no room in either case.
  const room = !collapsed && <ProjectsRoom place="entry" />;
  return (
    <>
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
          icon={<SvgAgent className="size-4.5 shrink-0" aria-hidden />}
          collapsed={collapsed}
        />
      )}
      <SidebarNavLink
        to="/customize"
        isActive={CUSTOMIZE_PATH.test(useNavigation().currentPath)}
        label={t(I18nKey.NAV$CUSTOMIZE)}
        icon={<Blocks className="size-4.5 shrink-0" aria-hidden />}
        collapsed={collapsed}
        action={<PinHomeButton route="/customize" />}
      />
      <SidebarAutomationsLink
        collapsed={collapsed}
        fallback={<div className="min-h-9 pointer-coarse:min-h-11" />}
      />
      {projects.areOffered === true && (
        <SidebarProjectsButton collapsed={collapsed} fallback={room} />
      )}
      {projects.areOffered === null && room}
      <SidebarFactoriesLink collapsed={collapsed} fallback={<FactoriesRoom />} />
      {hasExtensionPages && <SidebarExtensionPages collapsed={collapsed} />}
    </>
  );
}

/** What the sidebar shows, wherever it stands. */
export function SidebarRail({
  collapsed = false,
  headerButton,
  panel,
  projects,
}: SidebarRailProps) {
  // Its id is the key of the projects section, so another backend mounts that section afresh and
  // no state is carried over from the one before.
  const { backend } = useActiveBackend();
  // Keeps the panel from being mounted in a rail that starts collapsed. Once it has been expanded,
  // Activity takes over and hides the panel without losing its state.
  const hasPanel = useHasBeen(!collapsed);
  // A projectId of null means that no project is open. It is compared with null throughout, so the
  // general links and the project's sidebar exclude each other.
  const { projectId, conversationId, areOffered } = projects;
  // The same element stands alone while the offer is unknown and is the section's fallback once
  // the offer is true.
  const projectsRoom = <ProjectsRoom place="section" />;
  // The parts share the height of the window. The foot takes a third of it at most and has a
  // shrink factor of 999, so it gives up its height long before the others, down to its own
  // minimum. The header and the links do not shrink at all.
  return (
    <div className="flex h-full flex-col">
      <div className="relative flex h-14 shrink-0 items-center px-3.25">
        <SidebarLogoLink />
        {headerButton}
      </div>
      <div className="flex shrink-0 flex-col gap-0.5 px-2.25">
        {projectId === null ? (
          <Navigation collapsed={collapsed} projects={projects} />
        ) : (
          <BackLink collapsed={collapsed} />
        )}
      </div>
      {!collapsed && projectId === null && areOffered === true && (
        <SidebarProjectsSection key={backend.id} fallback={projectsRoom} />
      )}
      {!collapsed && projectId === null && areOffered === null && projectsRoom}
      {/* In a low window the checklist below gives way before it, and before the projects. */}
      <div className="mt-3 min-h-40 flex-1">
        {/* Rests while nobody sees it, and is then found as it was left. */}
        {hasPanel && (
          <Activity mode={collapsed || projectId !== null ? "hidden" : "visible"}>
            <SidebarPanel>{panel}</SidebarPanel>
          </Activity>
        )}
        {!collapsed && projectId !== null && (
          <LaterProjectSidebar
            key={projectId}
            projectId={projectId}
            conversationId={conversationId}
          />
        )}
      </div>
      <div className="flex max-h-1/3 min-h-12 shrink-[999] flex-col px-2.25 pb-3">
        <SidebarRailFoot
          collapsed={collapsed}
          fallback={<SidebarRailFootPlaceholder collapsed={collapsed} />}
        />
      </div>
    </div>
  );
}
