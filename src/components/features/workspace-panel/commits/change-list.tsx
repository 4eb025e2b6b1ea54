/*
 * Lists the changed files of a commit, or the uncommitted ones if no commit is given, with at most
 * one of them expanded. The path is both the React key and the key of expansion, so it has to be
 * unique within the list.
 */
import type { GitWorkspace } from "#/hooks/git/use-git-workspace.ts";
import type { GitChange } from "#/types/git-change.ts";
import { FileDiffViewer } from "./file-diff-viewer.tsx";
import { useExpandedKey } from "./use-expanded-key.ts";

type ChangeListProps = {
  workspace: GitWorkspace;
  changes: readonly GitChange[];
  /** The commit that made them; none has yet when it is missing. */
  commit?: string;
};

export function ChangeList({ workspace, changes, commit }: ChangeListProps) {
  const { expandedKey, toggle } = useExpandedKey();
  return (
    <ul className="border-border-subtle ms-4 border-s">
      {changes.map((change) => (
        <FileDiffViewer
          key={change.path}
          workspace={workspace}
          change={change}
          commit={commit}
          isExpanded={expandedKey === change.path}
          onToggle={() => toggle(change.path)}
        />
      ))}
    </ul>
  );
}
