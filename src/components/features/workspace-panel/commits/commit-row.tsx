/*
 * Shows one commit as a row that opens a panel with its changed files. The parent owns the
 * expansion, and the row hands it both to the panel and to the hook that loads the changes. Inside
 * the panel stand a spinner, an error or the list, depending on what the hook returns.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import type { GitCommit } from "#/api/git/agent-server-git-service.ts";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import type { GitWorkspace } from "#/hooks/git/use-git-workspace.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import { UnreadableText } from "../unreadable-text.tsx";
import { AccordionPanel } from "./accordion-panel.tsx";
import { ChangeList } from "./change-list.tsx";
import { ToggleRow } from "./toggle-row.tsx";
import { useCommitChanges } from "./use-commit-changes.ts";

type CommitRowProps = {
  workspace: GitWorkspace;
  commit: GitCommit;
  /**
   * Decided by the list for all rows alike, as one commit cannot tell whether the authors differ.
   */
  showAuthor: boolean;
  isExpanded: boolean;
  onToggle: () => void;
};

export function CommitRow({ workspace, commit, showAuthor, isExpanded, onToggle }: CommitRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the toggle to the panel it controls, with an id that is unique to each row.
  const panelId = useId();
  const { sha, shortSha, subject, author, timestamp } = commit;
  // The expansion is passed on so that the hook can tell an opened commit from those that nobody
  // has looked at. Without data the changes default to an empty list, so the check of the length
  // below also covers loading and failure. The error is tested separately and does not hide
  // changes that are already there.
  const { data: changes = [], isLoading, error } = useCommitChanges(workspace, sha, isExpanded);
  return (
    <li data-testid="commit">
      <ToggleRow isExpanded={isExpanded} controls={panelId} onToggle={onToggle} sha={shortSha}>
        <span className="flex min-w-0 flex-1 font-semibold">
          <bdi className="truncate">
            <RevealedText>{subject}</RevealedText>
          </bdi>
        </span>
        {showAuthor && (
          <bdi className="text-muted max-w-32 min-w-0 shrink truncate text-xs">{author}</bdi>
        )}
        <span className="text-muted shrink-0 text-xs">
          {t(I18nKey.CONVERSATION$TIME_AGO, { time: formatTimeDelta(timestamp) })}
        </span>
      </ToggleRow>
      <AccordionPanel id={panelId} isOpen={isExpanded}>
        {isLoading && <LoadingSpinner size="small" className="mx-auto my-2" />}
        {error && (
          <p className="text-muted p-3 text-xs">
            <UnreadableText error={error} />
          </p>
        )}
        {changes.length > 0 && <ChangeList workspace={workspace} changes={changes} commit={sha} />}
      </AccordionPanel>
    </li>
  );
}
