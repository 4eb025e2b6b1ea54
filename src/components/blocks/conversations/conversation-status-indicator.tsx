/*
 * Draws a conversation's status as one small mark. getShownStatusMark first reduces the various
 * statuses to a single mark, then the icon component picks a drawing for it: an icon of its own
 * for three marks, a coloured dot for the rest. The outer box has a fixed size, so titles beside
 * it don't shift when the mark changes.
 */
import { Archive, LoaderCircle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import {
  type ConversationStatus,
  type ConversationStatusMark,
  getShownStatusMark,
} from "./conversation-status-mark.ts";

export type ConversationStatusIndicatorProps = ConversationStatus;

/**
 * Archived, starting and check are absent because they have their own drawings. Partial lets a new
 * mark go without an entry here, and its dot would then have no colour.
 */
const DOT_CLASSES: Partial<Record<ConversationStatusMark, string>> = {
  working: "bg-status-success animate-pulse motion-reduce:animate-none",
  active: "bg-status-success",
  paused: "bg-muted",
  error: "bg-status-error",
  unknown: "bg-text-tertiary",
};

/**
 * A component of its own, so that the translation is looked up just for this mark, the one that
 * carries a label.
 */
function StartingMark() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <LoaderCircle
      role="img"
      aria-label={t(I18nKey.CONVERSATION$STARTING_CONVERSATION)}
      className="text-muted size-2.5 animate-spin motion-reduce:animate-none"
    />
  );
}

function ConversationStatusMarkIcon({ mark }: { mark: ConversationStatusMark }) {
  switch (mark) {
    case "archived":
      return <Archive className="text-muted size-2.5 opacity-60" aria-hidden />;
    case "starting":
      return <StartingMark />;
    case "check":
      return (
        <svg viewBox="0 0 12 12" className="text-status-success size-2.5" aria-hidden>
          <path
            d="M2 6.5 4.75 9.25 10 3.25"
            fill="none"
            stroke="currentColor"
            strokeWidth={2.25}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        </svg>
      );
    default:
      // In forced colours the browser would replace the background, which is all that a dot
      // consists of.
      return (
        <span className={cn("size-1.5 rounded-full forced-color-adjust-none", DOT_CLASSES[mark])} />
      );
  }
}

/** A small mark before a conversation's title. Who shows it says the same in words where it matters. */
export function ConversationStatusIndicator(status: ConversationStatusIndicatorProps) {
  const mark = getShownStatusMark(status);
  return (
    <span
      data-testid="conversation-status-indicator"
      data-status={mark}
      className="flex size-2.5 shrink-0 items-center justify-center"
    >
      <ConversationStatusMarkIcon mark={mark} />
    </span>
  );
}
