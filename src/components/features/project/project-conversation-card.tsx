import type { ProjectConversation, PullRequestReference } from "@velquin/agent-server-client";
import { type ComponentProps, memo, useState } from "react";
import { useTranslation } from "react-i18next";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useProjectChange } from "#/hooks/projects/use-project-change.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import {
  getAutoResolvedLabel,
  parseResolveNote,
} from "#/utils/conversations/conversation-tag-flags.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import { getPullRequestUrl } from "#/utils/git/git-web-urls.ts";
import {
  isNeedsYouConversation,
  projectConversationStateLabel,
} from "#/utils/projects/project-conversation-groups.ts";
import { projectConversationPath } from "#/utils/projects/project-paths.ts";

/** Both of a card's changes, of which only one runs at a time. */
const CHANGE = { failure: I18nKey.PROJECTS$UPDATE_FAILED, changesConversations: true };

function CardButton({ className, ...attributes }: ComponentProps<"button">) {
  return (
    <button
      {...attributes}
      type="button"
      className={cn(
        "text-muted hover:text-contrast hover:bg-interactive-hover relative cursor-pointer rounded px-1.5 py-0.5 disabled:cursor-not-allowed disabled:opacity-50 pointer-coarse:min-h-9",
        className,
      )}
    />
  );
}

type CardActionsProps = { projectId: string; conversation: ProjectConversation; title: string };

function CardActions({ projectId, conversation, title }: CardActionsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isAsking, setIsAsking] = useState(false);
  const id = conversation.conversation_id;
  const isResolved = conversation.attention === "resolved";
  const settling = useProjectChange(
    (service) => service.setConversationResolved(projectId, id, !isResolved),
    CHANGE,
  );
  const removal = useProjectChange((service) => service.removeConversation(projectId, id), CHANGE);
  const isBusy = settling.isPending || removal.isPending;
  const settleText = t(isResolved ? I18nKey.PROJECTS$REOPEN : I18nKey.PROJECTS$RESOLVE);
  const removeText = t(I18nKey.PROJECTS$REMOVE);
  return (
    <span className="ms-auto -me-1.5 flex">
      <CardButton
        aria-label={`${settleText} ${title}`}
        disabled={isBusy}
        onClick={() => settling.mutate()}
      >
        {settleText}
      </CardButton>
      <CardButton
        aria-label={`${removeText} ${title}`}
        disabled={isBusy}
        onClick={() => setIsAsking(true)}
      >
        {removeText}
      </CardButton>
      {isAsking && (
        <ConfirmationModal
          text={t(I18nKey.PROJECTS$REMOVE_CONFIRM, { title: dropDirectionMarks(title) })}
          confirmText={removeText}
          isConfirming={removal.isPending}
          onConfirm={() => removal.mutate(undefined, { onSettled: () => setIsAsking(false) })}
          onCancel={() => setIsAsking(false)}
        />
      )}
    </span>
  );
}

type ProjectConversationCardProps = {
  projectId: string;
  conversation: ProjectConversation;
  /** One that only waits for the user. */
  readyPullRequest: PullRequestReference | undefined;
  age: string;
};

/** A click anywhere on it leads to the conversation, where the user answers. */
export const ProjectConversationCard = memo(function ProjectConversationCard({
  projectId,
  conversation,
  readyPullRequest,
  age,
}: ProjectConversationCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversation_id, attention, ask, resolved, resolve_note } = conversation;
  const title = conversation.title || conversation_id;
  const note =
    attention === "resolved" && resolved === "auto" ? parseResolveNote(resolve_note) : null;
  const noteLabel = note && getAutoResolvedLabel(note);
  const needsUser = isNeedsYouConversation(conversation);
  return (
    <li
      data-testid="project-conversation-card"
      className={cn(
        "border-border-subtle bg-base-secondary hover:border-border relative flex flex-col gap-2 rounded-lg border p-3 text-sm",
        "has-[>a:focus-visible]:border-focus",
      )}
    >
      <NavigationLink
        to={projectConversationPath(conversation_id)}
        title={conversation_id}
        dir="auto"
        className="text-contrast line-clamp-3 font-medium wrap-anywhere after:absolute after:inset-0 after:rounded-lg"
      >
        {title}
      </NavigationLink>
      {noteLabel && <p className="text-muted text-xs">{t(noteLabel.key, noteLabel.params)}</p>}
      {attention === "asking" && ask && (
        <p className="text-text-secondary line-clamp-3 wrap-anywhere">
          <span className="text-muted">{t(I18nKey.PROJECTS$ASKS)}</span> <bdi>{ask}</bdi>
        </p>
      )}
      {readyPullRequest && (
        <p className="text-text-secondary">
          <PullRequestLink reference={readyPullRequest} /> · {t(I18nKey.PROJECTS$PR_READY_HINT)}
        </p>
      )}
      <div className="text-muted flex flex-wrap items-center gap-x-2 gap-y-1 text-xs">
        <span className={cn(needsUser && "text-contrast font-medium")}>
          {t(projectConversationStateLabel(conversation))}
        </span>
        <span className="tabular-nums">{age}</span>
        <CardActions projectId={projectId} conversation={conversation} title={title} />
      </div>
    </li>
  );
});

function PullRequestLink({ reference }: { reference: PullRequestReference }) {
  const { owner, repo, number } = reference;
  return (
    <a
      href={getPullRequestUrl(number, "github", `${owner}/${repo}`)}
      target="_blank"
      rel="noopener noreferrer"
      className="text-link relative hover:underline"
    >
      #{number}
    </a>
  );
}
