/*
 * Lists the uncommitted changes and then the commits, with at most one row expanded. All rows
 * share one expanded key, which is a commit's sha or a fixed word for the uncommitted row. The
 * conversation store can carry a request to open that row, which is met and cleared here.
 */
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import type { GitCommit } from "#/api/git/agent-server-git-service.ts";
import { useGitWorkspace } from "#/hooks/git/use-git-workspace.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import type { GitChange } from "#/types/git-change.ts";
import { CommitRow } from "./commit-row.tsx";
import { UncommittedChangesRow } from "./uncommitted-changes-row.tsx";
import { useExpandedKey } from "./use-expanded-key.ts";

/**
 * Cannot be taken for a commit's key, since a sha has only hexadecimal digits.
 */
const UNCOMMITTED = "uncommitted";

type CommitListProps = {
  changes: readonly GitChange[];
  commits: readonly GitCommit[];
  hasMore: boolean;
};

export function CommitList({ changes, commits, hasMore }: CommitListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const workspace = useGitWorkspace();
  const { expandedKey, expand, toggle } = useExpandedKey();
  const wantedSection = useConversationStore((store) => store.commitsAutoExpandSection);
  const setWantedSection = useConversationStore((store) => store.setCommitsAutoExpandSection);
  useEffect(() => {
    if (wantedSection !== UNCOMMITTED) return;
    expand(UNCOMMITTED);
    // Clears the request once it is met; if it stayed in the store, mounting the list again would
    // expand the row once more.
    setWantedSection(null);
  }, [wantedSection, setWantedSection, expand]);

  // Authors are named only where they differ among the given commits. For "A", "B", "A" the set
  // has two entries and each row names its author; with a single author, or no commits, the names
  // are left out.
  const showAuthors = new Set(commits.map(({ author }) => author)).size > 1;
  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <ul className="divide-border-subtle divide-y">
        <UncommittedChangesRow
          workspace={workspace}
          changes={changes}
          isExpanded={expandedKey === UNCOMMITTED}
          onToggle={() => toggle(UNCOMMITTED)}
        />
        {commits.map((commit) => (
          <CommitRow
            key={commit.sha}
            workspace={workspace}
            commit={commit}
            showAuthor={showAuthors}
            isExpanded={expandedKey === commit.sha}
            onToggle={() => toggle(commit.sha)}
          />
        ))}
      </ul>
      {hasMore && (
        <p className="text-muted p-3 text-center text-xs">
          {t(I18nKey.DIFF_VIEWER$COMMITS_CAP, { count: commits.length })}
        </p>
      )}
    </div>
  );
}
