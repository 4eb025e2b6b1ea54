/*
 * Lists the usual Git tasks as menu entries. None of them runs Git: the selected one has its
 * prompt written for the given provider and puts it into the conversation store as the message to
 * send.
 */
import { useTranslation } from "react-i18next";
import { MenuEntry } from "#/components/shared/menu/menu-entry.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgBranchPlus } from "#/icons/branch-plus.tsx";
import { SvgPullRequest } from "#/icons/pull-request.tsx";
import { SvgPull } from "#/icons/pull.tsx";
import { SvgPush } from "#/icons/push.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import {
  getCreateBranchPrompt,
  getCreatePullRequestPrompt,
  getGitPullPrompt,
  getGitPushPrompt,
} from "#/utils/git/git-prompts.ts";

/**
 * The order here is that of the menu. The prompts are kept as functions because the provider is
 * known only when the component renders, and each label must be unique, as it is the React key
 * too.
 */
const ACTIONS = [
  { label: I18nKey.COMMON$GIT_PULL, icon: SvgPull, getPrompt: getGitPullPrompt },
  { label: I18nKey.COMMON$GIT_PUSH, icon: SvgPush, getPrompt: getGitPushPrompt },
  { label: I18nKey.COMMON$CREATE_PR, icon: SvgPullRequest, getPrompt: getCreatePullRequestPrompt },
  {
    label: I18nKey.COMMON$CREATE_NEW_BRANCH,
    icon: SvgBranchPlus,
    getPrompt: getCreateBranchPrompt,
  },
] as const;

/** Puts into the composer what is usually asked of an agent in a repository. */
export function GitToolsSubmenu({ gitProvider }: { gitProvider: string | null | undefined }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The store is read through `getState` on selection, so the submenu doesn't subscribe to it and
  // isn't rendered again when a message changes.
  return ACTIONS.map(({ label, icon, getPrompt }) => (
    <MenuEntry
      key={label}
      icon={icon}
      label={t(label)}
      onSelect={() => useConversationStore.getState().setMessageToSend(getPrompt(gitProvider))}
    />
  ));
}
