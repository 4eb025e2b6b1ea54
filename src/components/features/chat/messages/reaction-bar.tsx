/*
 * Shows the reactions to a message as chips and, where the user may react, a button that opens a
 * picker. The stored reactions arrive as a string key, and `useReactions` lays the user's own
 * recent choices over them, so a click shows before the server has answered. `ReactionBar` decides
 * whether there is anything to draw and for which conversation reacting is possible. Chips and
 * picker both end in `toggle`, which undoes the choice when the request fails.
 */
import { SmilePlus } from "lucide-react";
import { use, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { ReactionService } from "#/api/reaction-service.ts";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { cn } from "#/utils/cn.ts";
import { parseReactionKey, REACTION_EMOJI, useReactionKey } from "./message-notes.ts";
import { MessageOffersContext } from "./message-offers.ts";
import { ReactionPicker } from "./reaction-picker.tsx";

/** What the user has just chosen. It holds until the conversation has the event of it. */
type Choice = { isOn: boolean; eventId?: string };

/** Changes one reaction at a time. */
function useReactions(eventId: string, key: string, conversationId: string | undefined) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const eventIds = useEventStore((store) => store.eventIds);
  const [choices, setChoices] = useState<Readonly<Record<string, Choice | undefined>>>({});
  const [isBusy, setIsBusy] = useState(false);

  // The loop below changes this map and its sets in place, so it needs fresh ones at each render.
  const sources = parseReactionKey(key);
  for (const [emoji, choice] of Object.entries(choices)) {
    // A choice without an event id still waits for the server and holds. Once the store has its
    // event, the choice is skipped, or it would hide changes that come later.
    if (!choice || (choice.eventId && eventIds.has(choice.eventId))) continue;
    // A set that ends up empty stays in the map; `Reactions` leaves it out by its size.
    const ofEmoji = sources.get(emoji) ?? new Set();
    if (choice.isOn) ofEmoji.add("user");
    else ofEmoji.delete("user");
    sources.set(emoji, ofEmoji);
  }

  async function toggle(emoji: string): Promise<void> {
    // One request at a time for the whole message, not for each emoji.
    if (!conversationId || isBusy) return;
    // Kept for the failure case. If 🎉 was accepted but its event isn't in the store yet, and
    // taking it back fails, restoring this choice keeps 🎉 on show; clearing it would make it
    // vanish.
    const before = choices[emoji];
    // Read after the choices are laid over, so a click reverses what the user sees, even if the
    // store lags behind.
    const wasOn = sources.get(emoji)?.has("user") ?? false;
    // Works on the current record, since it is called again after the await, when the `choices` of
    // this render are out of date.
    const choose = (choice?: Choice) => setChoices((now) => ({ ...now, [emoji]: choice }));
    setIsBusy(true);
    choose({ isOn: !wasOn });
    try {
      const { id } = await ReactionService.react(conversationId, emoji, eventId, wasOn);
      // The id ties the choice to its event, so that it can give way when that event arrives.
      choose({ isOn: !wasOn, eventId: id });
    } catch (error) {
      choose(before);
      displayRequestErrorToast(error, t(I18nKey.CHAT_INTERFACE$REACTION_FAILED));
    } finally {
      setIsBusy(false);
    }
  }
  return { sources, isBusy, toggle };
}

function ReactionChip({
  glyph,
  sources,
  isDisabled,
  onClick,
}: {
  glyph: string;
  sources: ReadonlySet<string>;
  isDisabled: boolean;
  onClick: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isOwn = sources.has("user");
  // Parts that don't apply are false and drop out. With nobody left the label is empty: the
  // tooltip is off and the glyph alone is the accessible name.
  const label = [
    sources.has("agent") && t(I18nKey.CHAT_INTERFACE$REACTED_BY_AGENT),
    isOwn && t(I18nKey.CHAT_INTERFACE$REACTED_BY_YOU),
  ]
    .filter(Boolean)
    .join(" · ");
  return (
    <StyledTooltip content={label} isDisabled={!label} placement="top">
      <button
        type="button"
        aria-label={`${glyph} ${label}`.trim()}
        aria-pressed={isOwn}
        // Not "disabled": that would take the focus from someone who works by keyboard.
        aria-disabled={isDisabled}
        onClick={onClick}
        className={cn(
          "border-border flex h-6 cursor-pointer items-center gap-1 rounded-full border px-2 text-xs aria-disabled:cursor-default",
          isOwn && "border-info bg-interactive-selected",
        )}
      >
        {glyph}
        {sources.size > 1 && <span className="text-muted">{sources.size}</span>}
      </button>
    </StyledTooltip>
  );
}

function AddReactionButton({
  isBusy,
  onChoose,
}: {
  isBusy: boolean;
  onChoose: (emoji: string) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Also handed to the picker, which is placed by this button.
  const buttonRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const label = t(I18nKey.CHAT_INTERFACE$ADD_REACTION);
  return (
    <div className="relative flex">
      <StyledTooltip content={label} isDisabled={isOpen} placement="top">
        <button
          ref={buttonRef}
          type="button"
          aria-label={label}
          aria-expanded={isOpen}
          aria-disabled={isBusy}
          onClick={() => {
            if (!isBusy) setIsOpen(!isOpen);
          }}
          className="text-muted hover:text-foreground flex size-6 cursor-pointer items-center justify-center opacity-0 transition-opacity group-data-active/message:opacity-100 aria-expanded:opacity-100 motion-reduce:transition-none"
        >
          <SmilePlus aria-hidden size={16} />
        </button>
      </StyledTooltip>
      {isOpen && (
        <ReactionPicker
          buttonRef={buttonRef}
          onClose={() => setIsOpen(false)}
          onChoose={(emoji) => {
            // The focus moves back before the picker is unmounted; otherwise it would be lost
            // together with the emoji button that has it.
            setIsOpen(false);
            buttonRef.current?.focus();
            onChoose(emoji);
          }}
        />
      )}
    </div>
  );
}

/** Who reacts to a message and how. The user reacts to what their agent says. */
export function ReactionBar({
  eventId,
  author,
  isFromPlanningAgent = false,
}: {
  eventId: string;
  author: "user" | "agent";
  isFromPlanningAgent?: boolean;
}) {
  const key = useReactionKey(eventId);
  const { reactsIn } = use(MessageOffersContext);
  // Doubles as the permission to react. The user's own messages and those of the planning agent
  // leave it undefined, and their reactions can only be looked at.
  const conversationId = author === "agent" && !isFromPlanningAgent ? reactsIn : undefined;
  // Returning here also spares a message without reactions the state and store subscription of
  // `useReactions`.
  if (!key && !conversationId) return null;
  return (
    <Reactions eventId={eventId} author={author} reactionKey={key} canReactIn={conversationId} />
  );
}

function Reactions({
  eventId,
  author,
  reactionKey,
  canReactIn,
}: {
  eventId: string;
  author: "user" | "agent";
  reactionKey: string;
  canReactIn: string | undefined;
}) {
  const { sources, isBusy, toggle } = useReactions(eventId, reactionKey, canReactIn);
  return (
    <div className={cn("flex flex-wrap gap-1 pt-1.5", author === "user" && "justify-end")}>
      {[...REACTION_EMOJI].map(([emoji, glyph]) => {
        // Going through the emoji table fixes the order of the chips and leaves out reactions it
        // doesn't know.
        const ofEmoji = sources.get(emoji);
        return (
          Boolean(ofEmoji?.size) && (
            <ReactionChip
              key={emoji}
              glyph={glyph}
              sources={ofEmoji ?? new Set()}
              isDisabled={!canReactIn || isBusy}
              onClick={() => void toggle(emoji)}
            />
          )
        );
      })}
      {canReactIn && <AddReactionButton isBusy={isBusy} onChoose={(emoji) => void toggle(emoji)} />}
    </div>
  );
}
