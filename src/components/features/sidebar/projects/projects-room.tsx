import * as z from "zod/mini";
import { sidebarRowClassName } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useProjectsNavStore } from "#/stores/projects-nav-store.ts";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

export const SIDEBAR_PROJECTS_VISIBLE_COUNT = 5;

/** Of the list's heading, of each project, and of the button below them. */
export const projectRowHeightClassName = "min-h-8 pointer-coarse:min-h-11";
/** Where the window is low, the list scrolls. */
export const projectsSectionClassName = "flex max-h-1/2 min-h-0 flex-col pt-3";

const getStorageKey = (backendId: string) => `velquin-project-count:${backendId}`;

type ProjectCount = number | "off";

const ProjectCount = z.union([z.number(), z.literal("off")]);

export function rememberProjectCount(backendId: string, count: ProjectCount): void {
  writeBrowserStorage("localStorage", getStorageKey(backendId), JSON.stringify(count));
}

/**
 * Keeps the room that the projects had the last time: the entry of the navigation while there are none,
 * else the section below it. So nothing moves when they arrive.
 */
export function ProjectsRoom({
  place,
  knownCount,
}: {
  place: "entry" | "section";
  /** Once the projects are there, but not yet what they are at. */
  knownCount?: number | undefined;
}) {
  const { backend } = useActiveBackend();
  const isFolded = useProjectsNavStore(({ sectionCollapsed }) => sectionCollapsed);
  // Agent servers begin with projects switched on, and none there.
  const count =
    knownCount ?? readStored("localStorage", getStorageKey(backend.id), ProjectCount) ?? 0;
  if (count === "off" || (count === 0) !== (place === "entry")) return null;
  if (place === "entry") return <div className={sidebarRowClassName} />;
  // Where not all are visible, a button takes one more row.
  const rowCount = 1 + (isFolded ? 0 : Math.min(count, SIDEBAR_PROJECTS_VISIBLE_COUNT + 1));
  return (
    <div className={projectsSectionClassName}>
      {Array.from({ length: rowCount }, (_, index) => (
        <div key={index} className={projectRowHeightClassName} />
      ))}
    </div>
  );
}
