import { FileDiff } from "lucide-react";
import { useTranslation } from "react-i18next";
import { RuntimeWaitingPlaceholder } from "#/components/blocks/runtime-waiting-placeholder.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useGitChanges } from "#/hooks/git/use-git-changes.ts";
import { useGitCommits } from "#/hooks/git/use-git-commits.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { LOAD_PENDING_OR_FAILED_STATES } from "#/utils/conversations/execution-status.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";
import { CommitList } from "./commit-list.tsx";

/** What the agent has changed: since the last commit, and with each one. */
export function CommitsTab() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useOptionalConversationId();
  const { curAgentState } = useAgentState();
  const isRuntimeReady = useIsRuntimeReady({ allowAgentError: true });
  const history = useGitCommits();
  const changes = useGitChanges();

  if (history.commits.length > 0 || changes.data.length > 0) {
    return (
      <CommitList
        key={conversationId}
        changes={changes.data}
        commits={history.commits}
        hasMore={history.hasMore}
      />
    );
  }
  const isWaiting = !isRuntimeReady && LOAD_PENDING_OR_FAILED_STATES.includes(curAgentState);
  if (isWaiting || history.isLoading || changes.isLoading) {
    return (
      <RuntimeWaitingPlaceholder
        messageKey={
          isWaiting ? I18nKey.DIFF_VIEWER$WAITING_FOR_RUNTIME : I18nKey.DIFF_VIEWER$LOADING
        }
      />
    );
  }
  const error = history.error ?? changes.error;
  if (error) {
    const retry = () => Promise.all([history.refetch(), changes.refetch()]);
    return (
      <ConversationTabEmptyState
        icon={<FileDiff />}
        action={
          <BrandButton type="button" variant="secondary" onClick={() => void retry()}>
            {t(I18nKey.BUTTON$RETRY)}
          </BrandButton>
        }
      >
        <span role="alert">{getRequestErrorMessage(error, t(I18nKey.ERROR$GENERIC))}</span>
      </ConversationTabEmptyState>
    );
  }
  return (
    <ConversationTabEmptyState icon={<FileDiff />}>
      {t(I18nKey.DIFF_VIEWER$NO_COMMITS)}
    </ConversationTabEmptyState>
  );
}
