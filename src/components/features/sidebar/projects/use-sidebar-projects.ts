/*
 * Works out whether projects are offered, which project the user is in and which conversation is
 * open. Until the server has answered after a reload, the project id comes from session storage;
 * then the live id takes over and is written back for the next reload. Effects also remember that
 * a backend has projects off, and the last path outside a project.
 */
import { compactId } from "@velquin/agent-server-client";
import { useEffect, useState } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useShownConversationRecord } from "#/hooks/conversations/use-shown-conversation-record.ts";
import { useActiveProject } from "#/hooks/projects/use-active-project.ts";
import { useProjectsEnabled } from "#/hooks/projects/use-projects-enabled.ts";
import { useExperimentalFeatures } from "#/hooks/settings/use-experimental-features.ts";
import { useProjectsNavStore } from "#/stores/projects-nav-store.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { rememberProjectCount } from "./projects-room.tsx";

const STORAGE_KEY = "velquin-sidebar-project";

export type SidebarProjects = {
  /** Null until the server has told. */
  areOffered: boolean | null;
  /** The project that the user is in, as a compact id. */
  projectId: string | null;
  conversationId: string | null;
};

/** What the sidebar has to know of projects before it loads their code. */
export function useSidebarProjects(): SidebarProjects {
  const { currentPath, conversationId } = useNavigation();
  const { backend } = useActiveBackend();
  const areOn = useProjectsEnabled();
  // Loading features hold up the answer only for a backend that offers "profilesOnly"; for others
  // areOn counts at once.
  const isUnknown = useExperimentalFeatures().isLoading && offers(backend, "profilesOnly");
  const areOffered = isUnknown ? null : areOn;
  const { data: record, isPending } = useShownConversationRecord();
  // An open conversation must have its record before its project is certain. With conversationId
  // null a pending query doesn't matter.
  const isSettled = areOffered !== null && !(conversationId !== null && isPending);
  const active = useActiveProject();
  const activeId = active && compactId(active.projectId);

  // After a reload the server first has to tell whose conversation this is.
  const [idBeforeReload, setIdBeforeReload] = useState(() =>
    conversationId !== null || currentPath.startsWith("/projects/")
      ? readBrowserStorage("sessionStorage", STORAGE_KEY)
      : null,
  );
  // Set while rendering, so React renders again before any effect runs and the effect below writes
  // the live id. Without the null check this would loop.
  if (isSettled && idBeforeReload !== null) setIdBeforeReload(null);
  const projectId = activeId ?? idBeforeReload;

  // Writing before things are settled could put null over the id that is still needed.
  useEffect(() => {
    if (isSettled) writeBrowserStorage("sessionStorage", STORAGE_KEY, projectId);
  }, [isSettled, projectId]);

  useEffect(() => {
    // Compared with false, because null means not known yet and must not be remembered as off.
    if (areOffered === false) rememberProjectCount(backend.id, "off");
  }, [areOffered, backend.id]);

  const { rememberPathOutsideProject } = useProjectsNavStore.getState();
  const isPageKnown = conversationId === null || record !== undefined;
  // A conversation without its record may still turn out to belong to a project, so its path isn't
  // remembered until the record is there.
  const isOutside = areOffered === true && isPageKnown && projectId === null;
  useEffect(() => {
    if (isOutside) rememberPathOutsideProject(currentPath);
  }, [isOutside, currentPath, rememberPathOutsideProject]);

  return { areOffered, projectId, conversationId };
}
