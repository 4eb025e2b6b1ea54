/*
 * Lists the tags that a line of chips has no room for in a popover beside their button. It has no
 * open state of its own: it is open as long as it is mounted, and a dismissal is passed on through
 * onClose, for the owner to unmount it. The button's ref serves as the anchor, as the place where
 * focus returns, and to recognize presses on the button itself.
 */
import { Popover } from "@base-ui/react/popover";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getTagKeyIcon } from "./tag-icons.tsx";
import { formatTagKeyLabel, formatTagValueLabel, type TagEntry } from "./tag-labels.ts";

type HiddenTagsPopoverProps = {
  buttonRef: RefObject<HTMLButtonElement | null>;
  label: string;
  entries: readonly TagEntry[];
  onClose: () => void;
};

export default function HiddenTagsPopover({
  buttonRef,
  label,
  entries,
  onClose,
}: HiddenTagsPopoverProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  useEscapeBoundary(true);
  return (
    <Popover.Root
      open
      onOpenChange={(_open, { event }) => {
        // Were onClose called for a press on the button too, the button's own click could then
        // open the popover again. The Node check is needed because an event target need not be a
        // node, and contains accepts nothing else.
        const isOnButton =
          event.target instanceof Node && buttonRef.current?.contains(event.target);
        // The button closes what it has opened itself.
        if (!isOnButton) onClose();
      }}
    >
      <PopoverSurface
        anchor={buttonRef}
        side="bottom"
        align="start"
        gap={4}
        aria-label={label}
        finalFocus={buttonRef}
        // It may stand in a link, although not in the page's own order.
        onClick={(event) => event.preventDefault()}
        className="max-w-64 min-w-40 rounded-lg p-3 text-xs"
      >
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
      </PopoverSurface>
    </Popover.Root>
  );
}
