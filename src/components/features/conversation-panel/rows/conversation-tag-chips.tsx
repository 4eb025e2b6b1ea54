/*
 * Shows a conversation's tags as one line of chips and puts those that don't fit behind a counting
 * button. ConversationTagChips draws nothing for an empty list; otherwise it mounts a TagChipLine,
 * keyed by language and entries. The line hands its own element to useFittingItemCount, and the
 * count that comes back splits the entries: the first part becomes chips in a card link, the rest
 * a description list inside HiddenItemsButton.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { HiddenItemsButton } from "#/components/shared/fitting-line/hidden-items-button.tsx";
import { useFittingItemCount } from "#/components/shared/fitting-line/use-fitting-item-count.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { CardLink, type CardLinkTarget } from "./card-link.tsx";
import { MetadataChip, metadataChipClassName } from "./metadata-chip.tsx";
import { getTagKeyIcon } from "./tag-icons.tsx";
import {
  formatTagChipLabel,
  formatTagChipTitle,
  formatTagKeyLabel,
  formatTagValueLabel,
  type TagEntry,
} from "./tag-labels.ts";

/**
 * Here the value is shown uncut, unlike on a chip. Tag keys serve as React keys, so a list must
 * not hold the same key twice.
 */
function HiddenTags({ entries }: { entries: readonly TagEntry[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <dl className="flex flex-col gap-2">
      {entries.map(([key, value]) => {
        const Icon = getTagKeyIcon(key, value);
        return (
          <div key={key}>
            <dt className="text-muted flex items-center gap-1.5 wrap-anywhere">
              <Icon className="size-3 shrink-0" aria-hidden />
              {formatTagKeyLabel(key, t)}
            </dt>
            <dd title={value} dir="auto" className="ps-4.5 text-start wrap-anywhere">
              {formatTagValueLabel(key, value, t)}
            </dd>
          </div>
        );
      })}
    </dl>
  );
}

type ConversationTagChipsProps = {
  entries: readonly TagEntry[];
  /** Where a click on a chip leads. The link that names the conversation describes itself by `id`. */
  link?: CardLinkTarget;
  id?: string;
};

type TagChipLineProps = ConversationTagChipsProps & {
  t: (key: I18nKey, values?: { count: number }) => string;
};

function TagChipLine({ entries, link, id, t }: TagChipLineProps) {
  const lineRef = useRef<HTMLDivElement>(null);
  // The gap of 4 has to agree with the line's gap-1 class, which is 4px at Tailwind's default
  // scale.
  const visibleCount = useFittingItemCount(lineRef, {
    itemCount: entries.length,
    gap: 4,
    buttonWidth: 36,
  });
  // The count is a split point: with 5 entries and a count of 3, entries 0 to 2 are chips and the
  // button says 2. At a count of 0 the link goes altogether and the button stands alone.
  const hidden = entries.slice(visibleCount);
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
                data-fitting-item
                icon={<Icon aria-hidden />}
                label={formatTagChipLabel(key, value, t)}
                title={formatTagChipTitle(key, value, t)}
                className="shrink-0"
              />
            );
          })}
        </CardLink>
      )}
      {hidden.length > 0 && (
        <HiddenItemsButton
          count={hidden.length}
          tabIndex={-1}
          label={t(I18nKey.CONVERSATION$TAGS_OVERFLOW_ARIA, { count: hidden.length })}
          className={metadataChipClassName}
        >
          <HiddenTags entries={hidden} />
        </HiddenItemsButton>
      )}
    </div>
  );
}

/** One line of tags, as many as fit, and a chip that opens the others. */
export function ConversationTagChips({ entries, ...props }: ConversationTagChipsProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (entries.length === 0) return null;
  // Other texts have other widths, and a line of their own.
  const signature = JSON.stringify([i18n.language, entries]);
  // A new key mounts a new line, so a count measured for the former texts goes with the old one.
  // Entries are compared by content: a new array with the same tags in the same order keeps the
  // line.
  return <TagChipLine key={signature} entries={entries} t={t} {...props} />;
}
