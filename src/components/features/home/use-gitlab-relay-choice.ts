import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useGitlabRelayAvailability } from "#/hooks/git/use-gitlab-relay-availability.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useGitlabRelayIntentStore } from "#/stores/gitlab-relay-intent-store.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import {
  getGitlabRelayScopeKey,
  type GitlabRelayChoice,
  type GitlabRelayIntent,
  isGitlabRelayOffered,
  toGitlabRelayChoice,
} from "#/utils/git/gitlab-relay.ts";

/** Whether the next conversation reaches its repository through the organisation's relay. */
export function useGitlabRelayChoice(selection: RepositoryChoice | null) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const scopeKey = getGitlabRelayScopeKey(backend.id, orgId, selection);
  const relay = useGitlabRelayAvailability(scopeKey !== null);
  const { gitProviderId } = relay;
  const isOffered = isGitlabRelayOffered(relay, selection?.repository);
  const { clear } = useGitlabRelayIntentStore.getState();

  const [choice, setChoice] = useState<GitlabRelayChoice | null>(null);
  // It says nothing about another repository or branch, nor about this one once the user comes back.
  if (choice && choice.scopeKey !== scopeKey) setChoice(null);

  // What is handed back is for this visit. The next one begins without a choice.
  const intent = useGitlabRelayIntentStore((store) => store.intent);
  const [adopted, setAdopted] = useState<GitlabRelayIntent | null>(null);
  if (intent && intent !== adopted && intent.scopeKey === scopeKey) {
    setAdopted(intent);
    setChoice(toGitlabRelayChoice(intent));
  }
  useEffect(() => {
    if (adopted) clear();
  }, [adopted, clear]);

  function choose(changed: GitlabRelayChoice | null): void {
    clear();
    setChoice(changed);
  }

  return {
    choice,
    isShown: scopeKey !== null && (isOffered || choice !== null),
    setUse: (use: boolean) =>
      choose(use && scopeKey ? { scopeKey, access: "read", gitProviderId, blocked: false } : null),
    setAllowPush: (allow: boolean) =>
      choose(choice && { ...choice, access: allow ? "read_write" : "read" }),
    forget: () => choose(null),
    /** Whether a start may go ahead with the choice; tells the user when it may not. */
    check(): boolean {
      if (!choice) return true;
      if (!choice.blocked) {
        if (relay.isPending) return false;
        if (isOffered && gitProviderId === choice.gitProviderId) return true;
        choose({ ...choice, blocked: true });
        void relay.refetch();
      }
      displayErrorToast(t(I18nKey.HOME$GITLAB_RELAY_SELECTION_INVALID));
      return false;
    },
  };
}
