/*
 * Reads the projects of the active backend and, for a single project, its record, conversations,
 * memory and artifacts. Each hook spreads a shared query definition and adds its own condition for
 * running; those for a single project also add how often they ask again.
 */
import { useQuery } from "@tanstack/react-query";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  everyUnlessMissing,
  projectArtifactsQuery,
  projectConversationsQuery,
  projectListQuery,
  projectMemoryQuery,
  projectQuery,
} from "./projects-query.ts";
import { useProjectsEnabled } from "./use-projects-enabled.ts";

// Intervals pause by themselves while nobody sees the page.

export function useProjects() {
  const active = useActiveBackend();
  return useQuery({ ...projectListQuery(active), enabled: useProjectsEnabled() });
}

export function useProject(projectId: string) {
  const active = useActiveBackend();
  // An empty id means that there is no project to ask for, so the query rests.
  // `useProjectsEnabled()` comes first because a hook must run on every render, whatever the id
  // is.
  const isEnabled = useProjectsEnabled() && projectId !== "";
  return useQuery({
    ...projectQuery(active, projectId),
    enabled: isEnabled,
    // It may be renamed or deleted in another window.
    refetchInterval: everyUnlessMissing(10_000),
  });
}

export function useProjectConversations(projectId: string) {
  const active = useActiveBackend();
  const isEnabled = useProjectsEnabled() && projectId !== "";
  // Asks every 5 seconds, twice as often as for the project itself.
  return useQuery({
    ...projectConversationsQuery(active, projectId),
    enabled: isEnabled,
    refetchInterval: everyUnlessMissing(5000),
  });
}

export function useProjectMemory(projectId: string) {
  const active = useActiveBackend();
  const isEnabled = useProjectsEnabled() && projectId !== "";
  // The longest interval here: 30 seconds, against 5 for the conversations.
  return useQuery({
    ...projectMemoryQuery(active, projectId),
    enabled: isEnabled,
    refetchInterval: everyUnlessMissing(30_000),
  });
}

export function useProjectArtifacts(projectId: string) {
  const active = useActiveBackend();
  const isEnabled = useProjectsEnabled() && projectId !== "";
  return useQuery({
    ...projectArtifactsQuery(active, projectId),
    enabled: isEnabled,
    refetchInterval: everyUnlessMissing(15_000),
  });
}
