/*
 * Ends a paged list with a skeleton while a page loads, nothing when there is no more, and
 * otherwise a button for the next page.
 */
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

/** Stands below the rows, in the same element. From there, the keyboard goes on to what it has brought. */
export function LoadMore({ isLoading, hasMore, onLoad }: LoadMoreProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (isLoading) return <ConversationCardSkeleton />;
  if (!hasMore) return null;
  return (
    <button
      type="button"
      onClick={({ currentTarget, detail }) => {
        const list = currentTarget.parentElement;
        // A click made by the keyboard has a detail of 0; a mouse click leaves the focus alone.
        const stops = list && detail === 0 ? getTabbableElements(list) : [];
        // The button goes away once loading starts and would take the focus with it. If no stop
        // comes before it, nothing is focused.
        stops[stops.indexOf(currentTarget) - 1]?.focus();
        onLoad();
      }}
      className="text-muted hover:bg-interactive-hover hover:text-contrast cursor-pointer rounded-md px-2 py-1.5 text-sm pointer-coarse:min-h-11"
    >
      {t(I18nKey.CONVERSATION$LOAD_MORE)}
    </button>
  );
}
