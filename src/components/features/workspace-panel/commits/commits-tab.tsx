/*
 * Two reads, the commit history and the changes not yet committed, decide together what the tab
 * shows. Whatever either has delivered comes first, so a list that is already there stays while
 * the runtime is away or a later read fails. With nothing to list, the tab waits for the runtime,
 * then for both reads. What is left is an empty state, which either says that there are no commits
 * or shows the error with a button to try again.
 */
import { FileDiff } from "lucide-react";
import { useTranslation } from "react-i18next";
import { RuntimeWaitingPlaceholder } from "#/components/blocks/runtime-waiting-placeholder.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useGitChanges } from "#/hooks/git/use-git-changes.ts";
import { useGitCommits } from "#/hooks/git/use-git-commits.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";
import { UnreadableText } from "../unreadable-text.tsx";
import { WaitingForRuntime } from "../waiting-for-runtime.tsx";
import { CommitList } from "./commit-list.tsx";

/** What the agent has changed: since the last commit, and with each one. */
export function CommitsTab() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useOptionalConversationId();
  const isRuntimeReady = useIsRuntimeReady();
  const history = useGitCommits();
  const changes = useGitChanges();

  const isLoading = history.isLoading || changes.isLoading;
  // A history that is unsupported counts as unread even if its query succeeded; otherwise the tab
  // would claim that there are no commits.
  const isRead = history.isSuccess && !history.isUnsupported && changes.isSuccess;
  const unreadable = <UnreadableText error={history.error ?? changes.error} />;
  const retryButton = (
    <BrandButton
      type="button"
      variant="secondary"
      onClick={() => void Promise.all([history.refetch(), changes.refetch()])}
    >
      {t(I18nKey.BUTTON$RETRY)}
    </BrandButton>
  );

  // One of the two is enough for the list. If the other couldn't be read, a strip above the list
  // says so. The key gives another conversation a new list, with no state left from the last.
  if (history.commits.length > 0 || changes.data.length > 0) {
    return (
      <div className="flex h-full flex-col">
        {isRuntimeReady && !isLoading && !isRead && (
          <div className="border-border-subtle text-muted flex items-center justify-between gap-3 border-b p-3 text-xs">
            {unreadable}
            {retryButton}
          </div>
        )}
        <CommitList
          key={conversationId}
          changes={changes.data}
          commits={history.commits}
          hasMore={history.hasMore}
        />
      </div>
    );
  }
  if (!isRuntimeReady) return <WaitingForRuntime />;
  if (isLoading) return <RuntimeWaitingPlaceholder messageKey={I18nKey.DIFF_VIEWER$LOADING} />;
  return (
    <ConversationTabEmptyState icon={<FileDiff />} action={!isRead && retryButton}>
      {isRead ? t(I18nKey.DIFF_VIEWER$NO_COMMITS) : unreadable}
    </ConversationTabEmptyState>
  );
}
