/*
 * Puts a whole card together from its parts and works out from the props what each part shows.
 * Title line, waiting text, creator and metadata go into the link, while the title field, the
 * buttons and the tags stay outside it. Only the editing of the title is state of the card;
 * whether the menu is open belongs to the caller and comes back as a prop. Choosing to rename in
 * the menu swaps the buttons for the title field, and the end of editing brings them back.
 */
import { useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { moveThroughRow } from "#/components/shared/move-through-row.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  hoverFadeOutClassName,
  hoverRevealWidthClassName,
} from "#/utils/classes/hover-reveal-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  getConversationTagEntries,
  hasOpenQuestion,
} from "#/utils/conversations/conversation-tags.ts";
import { ExecutionStatus, isExecutionPaused } from "#/utils/conversations/execution-status.ts";
import { isSandboxMissing } from "#/utils/conversations/sandbox-status.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import { CardLink } from "./card-link.tsx";
import { CardTags } from "./card-tags.tsx";
import { ConversationCardActions } from "./conversation-card-actions.tsx";
import { ConversationCardMetadata } from "./conversation-card-metadata.tsx";
import type { ConversationCardProps } from "./conversation-card-props.ts";
import { ConversationCardTitleLine } from "./conversation-card-title-line.tsx";
import { ConversationTitleField } from "#/components/blocks/conversations/conversation-title-field.tsx";

export type { ConversationCardProps };

/** Its mark is that of a conversation with nothing to do. */
function WaitingLine({ text, className }: { text: I18nKey; className: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className={cn("text-warning-soft-foreground truncate text-[11px]", className)}>
      {t(text)}
    </div>
  );
}

/** What the agent waits for, if it waits for the user. */
function getWaitingText(status: string | null | undefined, isAsking: boolean): I18nKey | null {
  // A confirmation is waited for whether or not a question is open, but an open question counts
  // only once the run is finished. So a running conversation with an open question gives null, and
  // the same one gives the text for a question when it finishes.
  if (status === ExecutionStatus.WAITING_FOR_CONFIRMATION) {
    return I18nKey.PROJECTS$STATE_WAITING_APPROVAL;
  }
  return status === ExecutionStatus.FINISHED && isAsking ? I18nKey.PROJECTS$STATE_ASKED : null;
}

/** A conversation as the list shows it, also one that only just starts. */
export function ConversationCard(props: ConversationCardProps) {
  // Lets the title field hand the focus back to the card's link when it is left by key. The field
  // disappears then, and the focus would otherwise be lost with it.
  const cardRef = useRef<HTMLDivElement>(null);
  // Ties the link to the tags, which are drawn outside it, so that a screen reader can still read
  // them as its description.
  const tagsId = useId();
  const [isEditingTitle, setIsEditingTitle] = useState(false);
  // The defaults stand in for undefined only, not for null. The one for isArchived reads
  // sandboxStatus, which therefore has to be taken out before it; a caller that passes false
  // overrules a missing sandbox.
  const {
    link,
    title = "",
    executionStatus,
    sandboxStatus,
    isStarting = false,
    isArchived = isSandboxMissing(sandboxStatus),
    isActive = false,
    contextMenuOpen: isMenuOpen = false,
    onContextMenuToggle = () => undefined,
    isPinned = false,
    onTogglePin,
    onChangeTitle,
    turnIntoProject,
    onDelete,
    onArchive,
    onUnarchive,
    onEditTags,
    onToggleShared,
  } = props;

  // Grouped so that one test can tell whether the menu has anything to offer. Stopping and
  // starting anew in the sandbox are handed to the menu further down but don't count here: a card
  // with only those two gets no menu.
  const menuActions = {
    onDelete,
    onArchive,
    onUnarchive,
    onEditTags,
    turnIntoProject,
    onToggleShared,
  };
  const hasMenu = Boolean(onChangeTitle) || Object.values(menuActions).some(Boolean);
  const hasActions = hasMenu || Boolean(onTogglePin);
  // The caller's wish alone is not enough: the conversation must be pinned and the pin must have
  // something to do.
  const alwaysShowPin = Boolean(props.alwaysShowPinIcon && isPinned && onTogglePin);

  // An empty update time also falls back to the creation time. With neither, no time is shown,
  // even if there is a timestampLabel.
  const changedAt = props.lastUpdatedAt || props.createdAt;
  // Beside a pin that is always there, the time has no place but the menu button's.
  const time =
    changedAt && (!alwaysShowPin || hasMenu)
      ? (props.timestampLabel ?? formatTimeDelta(changedAt))
      : null;

  // A status of null still counts as known and gets a mark; only undefined, outside of a start,
  // leaves it out. The lines below and the title field are indented to match, so all of them
  // follow this one value.
  const hasIndicator = executionStatus !== undefined || isStarting;
  const isAsking = hasOpenQuestion(props.tags);
  // An archived conversation or one with a broken sandbox can't be answered, so its last status is
  // not offered as something to do.
  const waitingText =
    isArchived || sandboxStatus === "ERROR" ? null : getWaitingText(executionStatus, isAsking);
  // An empty list removes both the box of tags and the link's reference to it, so the reference
  // never points to an id that isn't drawn.
  const tagEntries = props.showTags ? getConversationTagEntries(props.tags) : [];
  const lineClassName = cn("mt-1", hasIndicator && "ps-4.5");
  // Applied to metadata and tags only; the title of a paused conversation keeps its full strength.
  const dimmedClassName = isExecutionPaused(executionStatus) && "opacity-60";

  // The card is its own stacking context. That keeps the link's stretched area, which has a
  // negative z-index, above the card's background and below its content; without it, the area
  // could slip behind the card. Keys pressed in the link or on a button bubble up to the one
  // handler here.
  return (
    <div
      ref={cardRef}
      data-testid="conversation-card"
      onKeyDown={moveThroughRow}
      className={cn(
        "group text-text-secondary relative isolate rounded-lg px-2 py-1.5 text-sm pointer-coarse:py-3",
        isActive || isMenuOpen
          ? "bg-surface-raised text-contrast"
          : "hover:bg-interactive-hover-low hover:text-contrast",
      )}
    >
      <CardLink
        target={link}
        aria-describedby={tagEntries.length > 0 ? tagsId : undefined}
        // The link reaches as far as the card, behind all that has a tooltip or is a button.
        className="after:outline-focus block outline-none after:absolute after:inset-0 after:-z-1 after:rounded-lg focus-visible:after:outline-2 focus-visible:after:-outline-offset-2"
      >
        <ConversationCardTitleLine
          title={title}
          titlePending={props.titlePending ?? false}
          hasIndicator={hasIndicator}
          status={{ executionStatus, sandboxStatus, isStarting, isAsking, isArchived }}
          time={time}
          timeSlotClassName={cn(
            hasActions && (alwaysShowPin ? "min-w-15" : hoverRevealWidthClassName(isMenuOpen)),
          )}
          timeClassName={cn(hasActions && hoverFadeOutClassName(isMenuOpen))}
        />
        {waitingText && <WaitingLine text={waitingText} className={lineClassName} />}
        {props.createdBy && (
          <div className={cn(lineClassName, "text-muted truncate text-[11px]")}>
            {props.createdBy}
          </div>
        )}
        <ConversationCardMetadata
          {...props}
          isArchived={isArchived}
          className={cn(lineClassName, dimmedClassName)}
        />
      </CardLink>
      {isEditingTitle ? (
        <ConversationTitleField
          title={title}
          className={cn(
            "absolute end-1.5 top-1.5 h-5 pointer-coarse:top-3",
            hasIndicator ? "start-5.5" : "start-1",
          )}
          onChangeTitle={onChangeTitle}
          onEnd={() => setIsEditingTitle(false)}
          onLeaveByKey={() => cardRef.current?.querySelector("a")?.focus()}
        />
      ) : (
        hasActions && (
          <ConversationCardActions
            isPinned={isPinned}
            alwaysShowPin={alwaysShowPin}
            onTogglePin={onTogglePin}
            isMenuOpen={isMenuOpen}
            menu={
              hasMenu
                ? {
                    ...menuActions,
                    conversationId: props.conversationId,
                    executionStatus,
                    sandboxStatus,
                    isShared: props.isShared,
                    onStop: props.onStop,
                    onNewConversationInSandbox: props.onNewConversationInSandbox,
                    onRename: onChangeTitle && (() => setIsEditingTitle(true)),
                    isOpen: isMenuOpen,
                    onContextMenuToggle,
                  }
                : undefined
            }
          />
        )
      )}
      {tagEntries.length > 0 && (
        // Beside the chips, a click falls through to the link.
        <div className={cn("pointer-events-none empty:hidden", lineClassName, dimmedClassName)}>
          <CardTags entries={tagEntries} link={link} id={tagsId} />
        </div>
      )}
    </div>
  );
}
