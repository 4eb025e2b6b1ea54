/*
 * Turns the project list into a lookup from compact id to name, handed out together with whether
 * projects are on.
 */
import { compactId } from "@velquin/agent-server-client";
import { useMemo } from "react";
import { useProjects } from "./use-projects.ts";
import { useProjectsEnabled } from "./use-projects-enabled.ts";

/** By compact id, for the tags of conversations. */
export function useProjectNames(): { names: ReadonlyMap<string, string>; enabled: boolean } {
  const { data: projects } = useProjects();
  const enabled = useProjectsEnabled();
  return useMemo(() => {
    // Until the list has loaded, `projects` is undefined and the map is empty.
    const names = new Map(projects?.map(({ id, name }) => [compactId(id), name]));
    return { names, enabled };
  }, [projects, enabled]);
}
