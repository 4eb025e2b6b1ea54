import { ChevronRight } from "lucide-react";
import { type MouseEvent, type ReactNode, use, useEffect, useId } from "react";
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import type { ResultStatus } from "../steps/event-status.ts";
import { useExpansionKey, useExpansionState } from "../steps/expansion.ts";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/blocks/markdown/markdown-components.tsx";
import { EventRowOpenContext } from "./event-row-open-context.ts";
import { ResultMark } from "./result-mark.tsx";
import { TimeTooltip } from "./time-tooltip.tsx";

/** In the list a step stays open by its own key, wherever its row goes. */
function useEventDisclosure(isOpenAtFirst: boolean, expansionName: string) {
  const row = use(EventRowOpenContext);
  const own = useExpansionState(useExpansionKey(expansionName), isOpenAtFirst);
  const isBare = row?.detailsOnly ?? false;

  // What stood open without a title is still open when further steps give it one.
  const mustOpen = isBare && row?.open !== true;
  const setRowOpen = row?.setOpen;
  useEffect(() => {
    if (mustOpen) setRowOpen?.(true);
  }, [mustOpen, setRowOpen]);

  if (!row) return { isBare, isOpen: own.isOpen, toggle: own.toggle };
  const isOpen = row.open ?? isOpenAtFirst;
  return { isBare, isOpen, toggle: () => row.setOpen(!isOpen) };
}

/** A click that was meant for the line, not for something in it or for selecting its text. */
const isRowClick = ({ target }: MouseEvent): boolean =>
  !(target instanceof Element && target.closest("a, button, input")) &&
  document.getSelection()?.type !== "Range";

/** A text is Markdown, elements show as they are. */
export const EventMessageDetails = ({ details }: { details: ReactNode }) =>
  typeof details === "string" ? (
    <MarkdownRenderer content={details} components={DEFAULT_MARKDOWN_COMPONENTS} />
  ) : (
    details
  );

type GenericEventMessageProps = {
  title: ReactNode;
  /** Without them there is nothing to open. */
  details?: ReactNode;
  success?: ResultStatus;
  initiallyExpanded?: boolean;
  chevronPosition?: "before" | "after";
  titleTrailing?: ReactNode;
  titleIcon?: ReactNode;
  timestamp?: string;
  /** Tells the lines of one row apart. */
  disclosureId?: string;
  className?: string;
};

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
}: GenericEventMessageProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isBare, isOpen, toggle } = useEventDisclosure(initiallyExpanded, disclosureId);
  const titleId = useId();

  const body = details && (isOpen || isBare) && (
    // Messages among the details keep their own state.
    <EventRowOpenContext value={null}>
      <div className={cn("text-sm", !isBare && "border-border-subtle ms-1.5 mt-1 border-s ps-4")}>
        <EventMessageDetails details={details} />
      </div>
    </EventRowOpenContext>
  );
  if (isBare) return body || null;

  const chevron = details && (
    <button
      type="button"
      aria-expanded={isOpen}
      aria-label={t(isOpen ? I18nKey.BUTTON$COLLAPSE : I18nKey.BUTTON$EXPAND)}
      aria-describedby={titleId}
      onClick={toggle}
      className="shrink-0 cursor-pointer"
    >
      <ChevronRight
        aria-hidden
        size={14}
        className={cn(
          "transition-transform motion-reduce:transition-none",
          isOpen ? "rotate-90" : "rtl:rotate-180",
        )}
      />
    </button>
  );
  return (
    <div className={className}>
      <TimeTooltip timestamp={timestamp}>
        {/* The button does the same; the line only is the larger target for a pointer. */}
        <div
          onClick={details ? (event) => isRowClick(event) && toggle() : undefined}
          className={cn(
            "text-muted flex items-center gap-1.5 py-0.5 text-sm",
            details && "hover:text-foreground cursor-pointer",
          )}
        >
          {chevronPosition === "before" && chevron}
          {titleIcon}
          <span id={titleId} dir="auto" className="truncate">
            {title}
          </span>
          {chevronPosition === "after" && chevron}
          <span className="ms-auto flex shrink-0 items-center gap-2 empty:hidden">
            {titleTrailing}
            <ResultMark status={success} />
          </span>
        </div>
      </TimeTooltip>
      {body}
    </div>
  );
}
