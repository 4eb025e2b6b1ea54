import type { Workspace } from "#/types/workspace.ts";

export function WorkspaceLaunchForm(_props: { onConfirm: (workspace: Workspace) => void }) {
  return null;
}
