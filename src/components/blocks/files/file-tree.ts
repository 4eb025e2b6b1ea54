export type FileTreeNode = {
  /** One name of the path. */
  name: string;
  path: string;
  isDirectory: boolean;
  children: FileTreeNode[];
};

const { compare } = new Intl.Collator();

/** The root of the folders that the paths stand for. */
export function buildFileTree(paths: readonly string[]): FileTreeNode {
  const root: FileTreeNode = { name: "", path: "", isDirectory: true, children: [] };
  const nodes = new Map([["", root]]);

  function findOrAdd(path: string): FileTreeNode {
    const known = nodes.get(path);
    if (known) return known;
    const end = path.lastIndexOf("/");
    const node = { name: path.slice(end + 1), path, isDirectory: false, children: [] };
    const parent = findOrAdd(path.slice(0, Math.max(end, 0)));
    parent.isDirectory = true;
    parent.children.push(node);
    nodes.set(path, node);
    return node;
  }

  for (const path of paths) {
    const isClean = !path.startsWith("/") && !path.includes("//") && !path.endsWith("/");
    findOrAdd(isClean ? path : path.split("/").filter(Boolean).join("/"));
  }
  return root;
}

export type FileTreeRow = { node: FileTreeNode; level: number; isOpen: boolean };

/**
 * What the tree shows while these directories are open, from the top: in each, directories come before
 * files. Only these are sorted, since most of a large workspace is never looked at.
 */
export function listRows(
  root: FileTreeNode,
  openDirectories: ReadonlySet<string>,
  level = 0,
  rows: FileTreeRow[] = [],
): FileTreeRow[] {
  const nodes = root.children.toSorted(
    (one, other) =>
      Number(other.isDirectory) - Number(one.isDirectory) || compare(one.name, other.name),
  );
  for (const node of nodes) {
    const isOpen = node.isDirectory && openDirectories.has(node.path);
    rows.push({ node, level, isOpen });
    if (isOpen) listRows(node, openDirectories, level + 1, rows);
  }
  return rows;
}
