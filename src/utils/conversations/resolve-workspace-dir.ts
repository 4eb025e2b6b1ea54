const DEFAULT_WORKING_DIR = "workspace/project";

/** Where a conversation works: a repository is cloned below the usual directory. */
export function resolveWorkspaceDir(
  selectedRepository: string | null | undefined,
  workingDir: string | null | undefined,
): string {
  const known = workingDir?.trim();
  if (known) return known;
  const name = selectedRepository?.split("/").at(-1);
  return name ? `${DEFAULT_WORKING_DIR}/${name}` : DEFAULT_WORKING_DIR;
}
