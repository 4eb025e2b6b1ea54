import { createContext, type ReactNode, useMemo } from "react";
import { useWorkspaceFiles } from "./use-workspace-files.ts";

type KnownFiles = { paths: ReadonlySet<string>; workingDir: string };

/** Null while nobody knows them. */
export const WorkspaceFilesContext = createContext<KnownFiles | null>(null);

/** Tells the texts below which files there are. */
export function WorkspaceFilesProvider({ children }: { children: ReactNode }) {
  const { data, workingDir } = useWorkspaceFiles();
  const files = useMemo(() => data && { paths: new Set(data), workingDir }, [data, workingDir]);
  return <WorkspaceFilesContext value={files ?? null}>{children}</WorkspaceFilesContext>;
}
