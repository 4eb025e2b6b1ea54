import { useMemo } from "react";
import { useProjectArtifacts } from "#/hooks/projects/use-projects.ts";

/** The project's files, the newest first. Undefined until they are there. */
export function useProjectFiles(projectId: string) {
  const { data, dataUpdatedAt, isError } = useProjectArtifacts(projectId);
  const files = useMemo(
    () => data?.toSorted((a, b) => (a.updated_at < b.updated_at ? 1 : -1)),
    [data],
  );
  return { files, isError, readAt: dataUpdatedAt };
}
