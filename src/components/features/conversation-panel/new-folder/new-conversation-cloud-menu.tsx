/*
 * Lets the user pick a repository of one Git account and starts a conversation on it. The account
 * comes from the home store, and it decides both what is listed and what is searched. Without a
 * search text the rows come from the paged list, otherwise from the search. Picking a row first
 * settles the branch, asking the backend if the repository names none, then opens the conversation
 * and closes the menu if that worked.
 */
import { useCallback, useState } from "react";
import { useTranslation } from "react-i18next";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { connect } from "#/api/connect.ts";
import { GitRepositoryService } from "#/api/git/git-repository-service.ts";
import { GitProviderIcon } from "#/components/shared/git-provider-icon.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useGitProviderOptions } from "#/hooks/git/use-git-provider-options.ts";
import { useGitRepositories } from "#/hooks/git/use-git-repositories.ts";
import { useSearchGitRepositories } from "#/hooks/git/use-search-git-repositories.ts";
import { useOpenNewConversation } from "#/hooks/launch/use-open-new-conversation.ts";
import { useDebouncedValue } from "#/hooks/page/use-debounced-value.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useHomeStore } from "#/stores/home-store.ts";
import type { GitRepository } from "#/types/git-repository.ts";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { formControlFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { gitProviderOptionKey } from "#/utils/git/git-provider-option.ts";
import { NewConversationList } from "./new-conversation-list.tsx";
import {
  type NewConversationMenuProps,
  NewConversationPopover,
} from "./new-conversation-popover.tsx";
import { NewConversationRow } from "./new-conversation-row.tsx";

/**
 * The search waits until the typing has paused this long, rather than asking at each key.
 */
const SEARCH_DELAY_MS = 300;

/**
 * Two providers may use the same id, so the provider is part of the key: "github:7" and "gitlab:7"
 * stay apart.
 */
const getRepositoryKey = ({ git_provider, id }: GitRepository) => `${git_provider}:${id}`;

/** Starts a conversation on one of the user's repositories. */
export function NewConversationCloudMenu(props: NewConversationMenuProps) {
  const { onClose } = props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const { options, isComplete } = useGitProviderOptions();
  const { lastSelectedProvider, lastSelectedGitProviderId, setLastSelectedProvider } =
    useHomeStore();
  // The remembered account may be gone or never have been chosen; then the first option stands in.
  // With no options at all, current is undefined, and the provider and its id below become null.
  const current =
    options.find(
      ({ provider, gitProviderId }) =>
        provider === lastSelectedProvider && gitProviderId === lastSelectedGitProviderId,
    ) ?? options[0];
  const provider = current?.provider ?? null;
  const gitProviderId = current?.gitProviderId ?? null;

  const [text, setText] = useState("");
  const settled = useDebouncedValue(text.trim(), SEARCH_DELAY_MS);
  // Both must be filled. While the first word is being typed, the settled text is still empty and
  // the list stays. When the field is cleared, the live text is empty at once, so the list returns
  // without waiting out the delay, though the settled text still holds the old word.
  const query = text.trim() && settled;
  const list = useGitRepositories({ provider, gitProviderId });
  const search = useSearchGitRepositories({ provider, gitProviderId, query });
  const repositories = query ? (search.data ?? []) : list.repositories;
  const { hasNextPage, isFetchingNextPage, onLoadMore } = list;
  // The next page counts as loading too, but describeState mentions it only when there are no rows
  // yet.
  const isLoading = query ? search.isLoading : list.isLoading || isFetchingNextPage;
  // An error of the list matters only while the list is what is shown, not during a search.
  const hasFailed = !query && list.isError;

  const [isAskingForBranch, setIsAskingForBranch] = useState(false);
  // Covers both waits, the one for the branch and the one for the conversation, so that no second
  // row can be pressed in between.
  const isBusy = useIsCreatingConversation() || isAskingForBranch;
  const openNewConversation = useOpenNewConversation();
  const startOn = useCallback(
    async ({ full_name, git_provider, main_branch }: GitRepository) => {
      // Most of the work is skipped when the repository brings its main branch along; only without
      // one is there a request to wait for.
      let branch = main_branch;
      if (!branch) {
        setIsAskingForBranch(true);
        // Without an answer, the cloud chooses the branch.
        branch = await connect(active, GitRepositoryService)
          .getRepositoryDefaultBranch({
            repository: full_name,
            provider: git_provider,
            gitProviderId,
          })
          .catch(() => null);
        // The catch above turns a failure into null, so this line is reached either way and the
        // rows don't stay disabled.
        setIsAskingForBranch(false);
        // The user may have switched the backend during the request. The repository belongs to the
        // one that listed it, so nothing is started on another.
        if (!isActiveEnvironment(active)) return;
      }
      // A missing branch or account id is left out of the object instead of being sent as null:
      // spreading null or false adds nothing.
      const isStarted = await openNewConversation({
        repository: {
          name: full_name,
          gitProvider: git_provider,
          ...(branch && { branch }),
          ...(gitProviderId !== null && { gitProviderId }),
        },
        entryPoint: "sidebar_cloud_menu",
      });
      // After a failed start the menu stays open, so that the user can try again or pick another
      // row.
      if (isStarted) onClose();
    },
    [active, gitProviderId, openNewConversation, onClose],
  );
  const renderRepository = useCallback(
    (repository: GitRepository) => (
      <NewConversationRow
        label={repository.full_name}
        title={repository.full_name}
        disabled={isBusy}
        onSelect={() => void startOn(repository)}
      />
    ),
    [isBusy, startOn],
  );

  // The order matters. A failure is told even above rows that did load; otherwise rows need no
  // message. Loading comes before "no results", or an unfinished request would look like an empty
  // answer. Without a provider, the last message waits until the options are complete, as an
  // account may still turn up.
  function describeState(): string | null {
    if (hasFailed) return t(I18nKey.HOME$FAILED_TO_LOAD_REPOSITORIES);
    if (repositories.length > 0) return null;
    if (isLoading) return t(I18nKey.HOME$LOADING_REPOSITORIES);
    if (provider) return t(I18nKey.GITHUB$NO_RESULTS);
    return isComplete ? t(I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_GIT_PICK_TITLE) : null;
  }
  const state = describeState();
  const searchLabel = t(I18nKey.COMMON$SEARCH_REPOSITORIES);

  return (
    <NewConversationPopover {...props}>
      {options.length > 1 && (
        <div className="flex flex-wrap gap-1 pb-1">
          {options.map((option) => (
            <button
              key={gitProviderOptionKey(option)}
              type="button"
              aria-pressed={option === current}
              onClick={() => {
                // Kept in the home store rather than in this component, so the choice isn't lost
                // when the menu is closed.
                setLastSelectedProvider(option.provider, option.gitProviderId);
                // The search was meant for the previous account; emptying it brings up the list of
                // the new one.
                setText("");
              }}
              className={cn(
                contextMenuItemClassName,
                "w-auto min-w-0 px-2 py-1",
                option === current && "bg-interactive-selected",
              )}
            >
              <GitProviderIcon gitProvider={option.provider} />
              <span className="truncate">{option.label}</span>
            </button>
          ))}
        </div>
      )}
      <input
        type="text"
        value={text}
        onChange={(event) => setText(event.target.value)}
        placeholder={searchLabel}
        aria-label={searchLabel}
        disabled={!provider}
        className={formControlFieldClassName}
      />
      {state && (
        <p role="status" className="text-muted p-2 text-sm">
          {state}
        </p>
      )}
      <NewConversationList
        items={repositories}
        getKey={getRepositoryKey}
        renderItem={renderRepository}
      />
      {!query && hasNextPage && repositories.length > 0 && (
        <button
          type="button"
          role="menuitem"
          disabled={isFetchingNextPage}
          onClick={onLoadMore}
          className={contextMenuItemClassName}
        >
          {t(
            isFetchingNextPage
              ? I18nKey.HOME$LOADING_MORE_REPOSITORIES
              : I18nKey.CONVERSATION$LOAD_MORE,
          )}
        </button>
      )}
    </NewConversationPopover>
  );
}
