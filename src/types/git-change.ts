/** A file that changed: added, deleted, modified or renamed. */
export type GitChange = {
  status: "A" | "D" | "M" | "R";
  /** Below the workspace's directory. Of a renamed file the old and the new path, with a blank between. */
  path: string;
};
