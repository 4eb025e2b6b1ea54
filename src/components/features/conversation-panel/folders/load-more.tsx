import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { getTabbableElements } from "#/components/shared/modals/tabbable-elements.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ConversationCardSkeleton } from "../rows/conversation-card-skeleton.tsx";

type LoadMoreProps = {
  isLoading: boolean;
  hasMore: boolean;
  onLoad: () => void;
};

/** Stands below the rows, in the same element. Whoever presses it by key goes on with the first row that it has brought. */
export function LoadMore({ isLoading, hasMore, onLoad }: LoadMoreProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  /** What the keyboard reached last above the button, until it goes on from there. */
  const lastStopRef = useRef<{ list: HTMLElement; element: HTMLElement } | null>(null);

  useEffect(() => {
    if (isLoading || !lastStopRef.current) return undefined;
    // The list draws its new rows first.
    const frame = requestAnimationFrame(() => {
      const lastStop = lastStopRef.current;
      lastStopRef.current = null;
      if (!lastStop || document.activeElement !== document.body) return;
      const stops = getTabbableElements(lastStop.list);
      const next = stops[stops.indexOf(lastStop.element) + 1];
      (next ?? lastStop.element).focus();
    });
    return () => cancelAnimationFrame(frame);
  }, [isLoading]);

  if (isLoading) return <ConversationCardSkeleton />;
  if (!hasMore) return null;
  return (
    <button
      type="button"
      onClick={({ currentTarget, detail }) => {
        const list = currentTarget.parentElement;
        const stops = list && detail === 0 ? getTabbableElements(list) : [];
        const element = stops[stops.indexOf(currentTarget) - 1];
        if (list && element) lastStopRef.current = { list, element };
        onLoad();
      }}
      className="text-muted hover:bg-interactive-hover hover:text-contrast cursor-pointer rounded-md px-2 py-1.5 text-sm pointer-coarse:min-h-11"
    >
      {t(I18nKey.CONVERSATION$LOAD_MORE)}
    </button>
  );
}
