/*
 * Sums up one conversation as a line of text by trying the cases in a fixed order: an open
 * question, then a pull request that is ready, then the reason for an automatic resolution, and
 * last the plain state label.
 */
import type { ProjectConversation } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  findReadyPullRequest,
  getAutoResolvedReason,
  projectConversationStateLabel,
  type PullRequestStatuses,
} from "#/utils/projects/project-conversation-groups.ts";

type ProjectStatusLineProps = {
  conversation: ProjectConversation;
  statuses: PullRequestStatuses;
};

/** What a conversation of a project has come to, in one sentence. */
export function ProjectStatusLine({ conversation, statuses }: ProjectStatusLineProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { attention, ask } = conversation;
  // Asking without any text falls through to the cases below, so the line is never a bare
  // introduction with nothing after it.
  if (attention === "asking" && ask) {
    return (
      <>
        {t(I18nKey.PROJECTS$ASKS)} <bdi>{ask}</bdi>
      </>
    );
  }
  const ready = findReadyPullRequest(conversation, statuses);
  if (ready) return `#${ready.number} · ${t(I18nKey.PROJECTS$PR_READY_HINT)}`;
  const reason = getAutoResolvedReason(conversation);
  return reason ? t(reason.key, reason.params) : t(projectConversationStateLabel(conversation));
}
