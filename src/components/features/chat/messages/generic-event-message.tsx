import { ChevronRight, TriangleAlert } from "lucide-react";
import { type MouseEvent, type ReactNode, use } from "react";
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/features/markdown/markdown-renderer.tsx";
import { Tooltip } from "#/components/shared/tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/utils.ts";
import type { ResultStatus } from "#/components/features/chat/steps/event-status.ts";
import { formatAbsoluteTimestamp } from "#/components/features/chat/steps/event-timestamps.ts";
import { useExpansionKey, useExpansionState } from "#/components/features/chat/steps/expansion.ts";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/features/chat/steps/markdown-components.tsx";
import { EventRowOpenContext } from "./event-row-open-context.ts";

/** In the list a step stays open by its own key, wherever its row goes. */
function useEventDisclosure(isOpenAtFirst: boolean, expansionId: string) {
  const row = use(EventRowOpenContext);
  const own = useExpansionState(useExpansionKey(expansionId), isOpenAtFirst);
  if (!row) return { isOpen: own.isOpen, toggle: own.toggle };
  const isOpen = row.open ?? isOpenAtFirst;
  return { isOpen, toggle: () => row.setOpen(!isOpen) };
}

/** A click on the row that was meant for something in it. */
const isOwnClick = ({ target }: MouseEvent): boolean =>
  !(target instanceof Element && target.closest("a, button, input")) &&
  document.getSelection()?.type !== "Range";

/** One line for something that happened, which opens to show its details. */
export function GenericEventMessage({
  title,
  details,
  success,
  initiallyExpanded = false,
  chevronPosition = "after",
  titleTrailing,
  titleIcon,
  timestamp,
  disclosureId = "details",
  className,
}: {
  title: ReactNode;
  /** A text is Markdown. Without details there is nothing to open. */
  details?: ReactNode;
  success?: ResultStatus;
  initiallyExpanded?: boolean;
  chevronPosition?: "before" | "after";
  titleTrailing?: ReactNode;
  titleIcon?: ReactNode;
  timestamp?: string;
  disclosureId?: string;
  className?: string;
}) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isOpen, toggle } = useEventDisclosure(initiallyExpanded, disclosureId);
  const isBare = use(EventRowOpenContext)?.detailsOnly ?? false;
  const hasDetails = Boolean(details);
  const time = timestamp && formatAbsoluteTimestamp(timestamp, i18n.language);

  const chevron = hasDetails && (
    <button
      type="button"
      aria-expanded={isOpen}
      aria-label={t(isOpen ? I18nKey.BUTTON$COLLAPSE : I18nKey.BUTTON$EXPAND)}
      onClick={toggle}
      className="flex shrink-0 cursor-pointer items-center"
    >
      <ChevronRight
        aria-hidden
        size={14}
        className={cn("transition-transform", isOpen && "rotate-90")}
      />
    </button>
  );
  const body = hasDetails && (isOpen || isBare) && (
    // Messages among the details keep their own state.
    <EventRowOpenContext value={null}>
      <div className={cn("text-sm", !isBare && "border-border-subtle mt-1 border-l pl-4")}>
        {typeof details === "string" ? (
          <MarkdownRenderer content={details} components={DEFAULT_MARKDOWN_COMPONENTS} />
        ) : (
          details
        )}
      </div>
    </EventRowOpenContext>
  );
  if (isBare) return body;

  return (
    <div className={cn("flex flex-col", className)}>
      <Tooltip content={time} isDisabled={!time} delay={700} placement="top-start">
        <div
          onClick={hasDetails ? (event) => isOwnClick(event) && toggle() : undefined}
          className={cn(
            "text-muted hover:text-foreground flex w-full items-center gap-1.5 py-0.5 text-sm",
            hasDetails && "cursor-pointer",
          )}
        >
          {chevronPosition === "before" && chevron}
          {titleIcon}
          <span className="truncate">{title}</span>
          {chevronPosition === "after" && chevron}
          <span className="ml-auto flex shrink-0 items-center gap-2">
            {titleTrailing}
            {success === "timeout" && (
              <TriangleAlert aria-hidden size={14} className="text-warning" />
            )}
          </span>
        </div>
      </Tooltip>
      {body}
    </div>
  );
}
