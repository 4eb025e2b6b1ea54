/*
 * Links from the drawer's header to the repository's pull requests at its git host, in a new tab.
 * It renders nothing until an address can be built, and the header does without it.
 */
import { ExternalLink } from "lucide-react";
import { useTranslation } from "react-i18next";
import { GitProviderService } from "#/api/git/git-provider-service.ts";
import { useConversationRepository } from "#/hooks/git/use-conversation-repository.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedPillClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { getGitProviderDisplayName } from "#/utils/git/git-provider.ts";

/** To the same list at the git host. */
export function OverviewProviderLink() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { repository, provider, host, isHostResolved } = useConversationRepository();
  // Even with a repository and provider, the host may not be settled yet, and a link built too
  // early could lead to the wrong one.
  if (!repository || !provider || !isHostResolved) return null;
  const address = GitProviderService.constructPullRequestsListUrl(provider, repository, host);
  // Building the address may yield nothing, and then no link is better than a dead one.
  if (!address) return null;
  return (
    <a
      href={address}
      target="_blank"
      rel="noopener noreferrer"
      className={cn(formControlMutedPillClassName, "ms-auto shrink-0")}
    >
      {t(I18nKey.CONVERSATION$OVERVIEW_VIEW_ON_PROVIDER, {
        provider: getGitProviderDisplayName(provider),
      })}
      <ExternalLink size={12} aria-hidden className="shrink-0" />
    </a>
  );
}
