import { lazy, Suspense, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { CardLink, type CardLinkTarget } from "./card-link.tsx";
import { fitVisibleChipCount } from "./fit-visible-chip-count.ts";
import { MetadataChip, metadataChipClassName } from "./metadata-chip.tsx";
import { observeResize } from "./observe-resize.ts";
import { getTagKeyIcon } from "./tag-icons.tsx";
import { formatTagChipLabel, formatTagChipTitle, type TagEntry } from "./tag-labels.ts";

const HiddenTagsPopover = lazy(() => import("./hidden-tags-popover.tsx"));

function HiddenTagsButton({ entries }: { entries: readonly TagEntry[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const label = t(I18nKey.CONVERSATION$TAGS_OVERFLOW_ARIA, { count: entries.length });
  return (
    <>
      <button
        ref={buttonRef}
        type="button"
        dir="ltr"
        aria-label={label}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={(event) => {
          // A card may stand in a link.
          event.preventDefault();
          setIsOpen(!isOpen);
        }}
        className={cn(
          metadataChipClassName,
          "hover:bg-interactive-hover hover:text-contrast focus-visible:outline-focus pointer-events-auto relative shrink-0 cursor-pointer tabular-nums focus-visible:outline-2",
          // Fingers and trembling hands get more to hit than the eye sees.
          "after:absolute after:-inset-1",
        )}
      >
        +{entries.length}
      </button>
      {isOpen && (
        <Suspense>
          <HiddenTagsPopover
            buttonRef={buttonRef}
            label={label}
            entries={entries}
            onClose={() => setIsOpen(false)}
          />
        </Suspense>
      )}
    </>
  );
}

type ConversationTagChipsProps = {
  entries: readonly TagEntry[];
  /** Where a click on a chip leads. The link that names the conversation describes itself by `id`. */
  link?: CardLinkTarget;
  id?: string;
};

function TagChipLine({
  entries,
  link,
  id,
  t,
}: ConversationTagChipsProps & { t: (key: I18nKey) => string }) {
  const lineRef = useRef<HTMLDivElement>(null);
  const [visibleCount, setVisibleCount] = useState(entries.length);

  useLayoutEffect(() => {
    const line = lineRef.current;
    if (!line) return;
    let widths: number[] | undefined;
    const fit = () => {
      // Hidden lists have no widths. Until there are some, all chips stay.
      if (line.clientWidth === 0) return;
      widths ??= [...line.querySelectorAll("[data-tag]")].map(
        (chip) => chip.getBoundingClientRect().width,
      );
      setVisibleCount(fitVisibleChipCount(widths, line.clientWidth));
    };
    fit();
    return observeResize(line, fit);
  }, []);

  return (
    <div ref={lineRef} className="flex min-w-0 gap-1">
      {visibleCount > 0 && (
        <CardLink
          target={link}
          // For the mouse only: the conversation's own link is there for everybody.
          aria-hidden
          tabIndex={-1}
          id={id}
          className="pointer-events-auto flex shrink-0 gap-1"
        >
          {entries.slice(0, visibleCount).map(([key, value]) => {
            const Icon = getTagKeyIcon(key, value);
            return (
              <MetadataChip
                key={key}
                data-tag={key}
                icon={<Icon aria-hidden />}
                label={formatTagChipLabel(key, value, t)}
                title={formatTagChipTitle(key, value, t)}
                className="shrink-0"
              />
            );
          })}
        </CardLink>
      )}
      {visibleCount < entries.length && <HiddenTagsButton entries={entries.slice(visibleCount)} />}
    </div>
  );
}

/** One line of tags, as many as fit, and a chip that opens the others. */
export function ConversationTagChips({ entries, ...props }: ConversationTagChipsProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (entries.length === 0) return null;
  // Other texts have other widths, and a line of their own.
  const signature = JSON.stringify([i18n.language, entries]);
  return <TagChipLine key={signature} entries={entries} t={t} {...props} />;
}
