/*
 * Shows one conversation of a project as a card, with its state, its question to the user and the
 * actions to resolve, reopen or remove it. The title link spreads over the whole card, while the
 * buttons and the pull request link are positioned above that layer and keep their own presses.
 * Resolving and reopening are sent at once; removal first goes through a confirmation dialog. Both
 * go through one mutation, so both buttons are disabled while either runs.
 */
import type { ProjectConversation, PullRequestReference } from "@velquin/agent-server-client";
import { type ComponentProps, memo, useState } from "react";
import { useTranslation } from "react-i18next";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useProjectChange } from "#/hooks/projects/use-project-change.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import {
  getAutoResolvedReason,
  isNeedsYouConversation,
  projectConversationStateLabel,
} from "#/utils/projects/project-conversation-groups.ts";
import { projectConversationPath } from "#/utils/projects/project-paths.ts";
import { pullRequestAddress } from "#/utils/projects/pull-request-address.ts";

/**
 * The attributes are spread first, so a caller can't replace the type or the classes. The relative
 * class is needed: without it the title link's layer would cover the button, and a press would
 * lead to the conversation.
 */
function CardButton(attributes: ComponentProps<"button">) {
  return (
    <button
      {...attributes}
      type="button"
      className="text-muted hover:text-contrast hover:bg-interactive-hover relative cursor-pointer rounded px-1 py-0.5 disabled:cursor-not-allowed disabled:opacity-50 pointer-coarse:min-h-9"
    />
  );
}

type CardActionsProps = { projectId: string; conversation: ProjectConversation; title: string };

function CardActions({ projectId, conversation, title }: CardActionsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isAsking, setIsAsking] = useState(false);
  const id = conversation.conversation_id;
  // Decides both the wording and the value sent. A resolved conversation offers to reopen and
  // sends false; one with any other attention offers to resolve and sends true.
  const isResolved = conversation.attention === "resolved";
  // The action is the mutation's variable, so one hook serves two requests and gives one isPending
  // for both buttons and the dialog.
  const { mutate: change, isPending } = useProjectChange(
    (service, action: "settle" | "remove") =>
      action === "remove"
        ? service.removeConversation(projectId, id)
        : service.setConversationResolved(projectId, id, !isResolved),
    { failure: I18nKey.PROJECTS$UPDATE_FAILED, changesConversations: true },
  );
  // The dialog stays up while the removal runs and is closed in onSettled, which follows success
  // and failure alike, so a failed request doesn't leave it open. Its question has the title
  // without direction marks, which could otherwise change the order in which the words around it
  // are shown.
  return (
    <span className="ms-auto -me-1 flex gap-1">
      <CardButton
        aria-label={t(isResolved ? I18nKey.PROJECTS$REOPEN_NAMED : I18nKey.PROJECTS$RESOLVE_NAMED, {
          name: title,
        })}
        disabled={isPending}
        onClick={() => change("settle")}
      >
        {t(isResolved ? I18nKey.PROJECTS$REOPEN : I18nKey.PROJECTS$RESOLVE)}
      </CardButton>
      <CardButton
        aria-label={t(I18nKey.PROJECTS$REMOVE_NAMED, { name: title })}
        disabled={isPending}
        onClick={() => setIsAsking(true)}
      >
        {t(I18nKey.PROJECTS$REMOVE)}
      </CardButton>
      {isAsking && (
        <ConfirmationModal
          text={t(I18nKey.PROJECTS$REMOVE_CONFIRM, { title: dropDirectionMarks(title) })}
          confirmText={t(I18nKey.PROJECTS$REMOVE)}
          isConfirming={isPending}
          onConfirm={() => change("remove", { onSettled: () => setIsAsking(false) })}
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
  /**
   * Comes as finished text, so memo compares it by value: if it still reads the same and the other
   * props are unchanged, the card isn't rendered again.
   */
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
  const { conversation_id, attention, ask } = conversation;
  // Uses || and not ??, so an empty title falls back to the id as well and the link still has
  // text.
  const title = conversation.title || conversation_id;
  const reason = getAutoResolvedReason(conversation);
  // Looks at the conversation alone. A ready pull request is known from the statuses, so it
  // doesn't stress the state text but gets a line of its own.
  const needsUser = isNeedsYouConversation(conversation);
  // The question is shown just while attention is "asking", so a text that remains afterwards
  // stays hidden. The bdi element keeps its writing direction from reordering the label before it.
  return (
    <div
      role="listitem"
      data-testid="project-conversation-card"
      className="border-border-subtle bg-tavrel-base dark:bg-base-secondary hover:border-border relative mb-2 flex flex-col gap-2 rounded-lg border p-3 text-sm"
    >
      <div className="flex items-baseline justify-between gap-2">
        <NavigationLink
          to={projectConversationPath(conversation_id)}
          title={conversation_id}
          dir="auto"
          className="text-contrast line-clamp-3 min-w-0 font-medium wrap-anywhere after:absolute after:inset-0 after:rounded-lg after:-outline-offset-2 focus-visible:outline-none focus-visible:after:outline-2"
        >
          {title}
        </NavigationLink>
        <span className="text-muted shrink-0 text-xs tabular-nums">{age}</span>
      </div>
      {reason && <p className="text-muted text-xs">{t(reason.key, reason.params)}</p>}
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
        <CardActions projectId={projectId} conversation={conversation} title={title} />
      </div>
    </div>
  );
});

/**
 * Relative for the same reason as CardButton: the link lies inside the area that the title link
 * covers, and would otherwise not get its own presses.
 */
function PullRequestLink({ reference }: { reference: PullRequestReference }) {
  return (
    <a
      href={pullRequestAddress(reference)}
      target="_blank"
      rel="noopener noreferrer"
      className="text-link relative hover:underline"
    >
      #{reference.number}
    </a>
  );
}
