import { useState } from "react";

/** For each tree, so that they are still open when the user comes back to it. */
const remembered = new Map<string, ReadonlySet<string>>();

function listParents(path: string): string[] {
  const names = path.split("/").slice(0, -1);
  return names.map((_, index) => names.slice(0, index + 1).join("/"));
}

/** The directories that the tree shows open. At first, the selected file is in sight. */
export function useOpenDirectories(treeId: string, selectedPath: string | null) {
  const [openDirectories, setState] = useState<ReadonlySet<string>>(
    () => new Set([...(remembered.get(treeId) ?? []), ...listParents(selectedPath ?? "")]),
  );
  return {
    openDirectories,
    setOpenDirectories: (directories: ReadonlySet<string>) => {
      remembered.set(treeId, directories);
      setState(directories);
    },
  };
}
