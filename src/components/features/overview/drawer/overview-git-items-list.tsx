/*
 * Lists the pull requests of the conversation's repository as links that open in a new tab, or
 * shows a notice in place of the list. The repository hook supplies the arguments for the request,
 * and the checks that follow settle which notice applies.
 */
import { ExternalLink } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useConversationRepository } from "#/hooks/git/use-conversation-repository.ts";
import { useRepositoryPullRequests } from "#/hooks/git/use-repository-lists.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

function Notice({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="text-muted px-4 py-8 text-center text-sm text-balance">
      {children}
    </p>
  );
}

export function OverviewGitItemsList() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { repository, provider, host, isHostResolved } = useConversationRepository();
  const { data, isError } = useRepositoryPullRequests(repository, provider, host, isHostResolved);

  // Comes first because without a repository there is nothing to load, and the later checks could
  // only speak of an error or of loading.
  if (!repository || !provider) {
    return <Notice>{t(I18nKey.CONVERSATION$OVERVIEW_GIT_UNAVAILABLE)}</Notice>;
  }
  // Must precede the check for data, or a failed request without data would look as if it were
  // still loading. An error also hides a list that is already there.
  if (isError) return <Notice>{t(I18nKey.CONVERSATION$OVERVIEW_GIT_ITEMS_ERROR)}</Notice>;
  if (!data) return <Notice>{t(I18nKey.HOME$LOADING)}</Notice>;
  // An empty array is truthy and gets past the check above, so it needs a notice of its own.
  if (data.length === 0) {
    return <Notice>{t(I18nKey.CONVERSATION$OVERVIEW_PULL_REQUESTS_EMPTY)}</Notice>;
  }
  return (
    <ul>
      {data.map(({ id, number, title, url }) => (
        <li key={id}>
          <a
            href={url}
            target="_blank"
            rel="noopener noreferrer"
            title={title}
            className="group hover:bg-interactive-hover flex items-center gap-2 rounded-md p-2 text-sm"
          >
            <span className="text-muted shrink-0 tabular-nums">#{number}</span>
            <span dir="auto" className="min-w-0 flex-1 truncate">
              {title}
            </span>
            <ExternalLink
              size={12}
              aria-hidden
              className="text-muted shrink-0 opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100"
            />
          </a>
        </li>
      ))}
    </ul>
  );
}
