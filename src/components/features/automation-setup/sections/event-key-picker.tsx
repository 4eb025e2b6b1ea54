/*
 * Turns a comma-separated string of event keys into a searchable multiple choice and back. On each
 * render the value is split into keys, shown as chips, and the options are filtered by the typed
 * query. A pick or removal goes through choose, which joins the new list and passes it to the
 * parent; the chips change only once the parent hands the new value back. Local state covers just
 * the query and whether the popup is open.
 */
import { Combobox } from "@base-ui/react/combobox";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { autocompleteSelectorButtonClassName, ComboboxCaretIcon } from "#/ui/combobox-caret.tsx";
import type { AutomationEventOption } from "#/types/automation-capabilities.ts";
import { splitCommaList } from "#/utils/automation-setup/event-trigger.ts";
import { dropdownItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

/** Stands for every event that the source delivers. */
const ALL_EVENTS = "*";

/**
 * The group isn't displayed, but the search looks into it.
 */
type EventOption = Pick<AutomationEventOption, "key" | "label" | "group">;

type EventKeyPickerProps = {
  /** Separated by commas. */
  value: string;
  options: readonly EventOption[];
  /**
   * Gets the whole new list, joined by a comma and a blank, or an empty string once the last key
   * is removed.
   */
  onChange: (value: string) => void;
};

/** Chooses the events that start a run. Keys that nobody has listed can be typed. */
export function EventKeyPicker({ value, options, onChange }: EventKeyPickerProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  const [isOpen, setIsOpen] = useState(false);
  const [query, setQuery] = useState("");
  useEscapeBoundary(isOpen);
  // Derived and never stored, so the parent's string stays the single source of the choice.
  const keys = splitCommaList(value);
  const wanted = query.trim();

  const all: EventOption = {
    key: ALL_EVENTS,
    label: t(I18nKey.AUTOMATION_SETUP$ALL_EVENTS),
    group: "",
  };
  // All events comes first with its translated label. A "*" among the options is dropped, or the
  // list would hold two items with the same key.
  const known = [all, ...options.filter(({ key }) => key !== ALL_EVENTS)];
  // Label, key and group are searched as one text without regard to case, so "PUSH" finds the key
  // "push". An empty query matches everything. The combobox's own filter is switched off, as this
  // one does the work.
  const matches = known.filter(({ label, key, group }) =>
    `${label} ${key} ${group}`.toLowerCase().includes(wanted.toLowerCase()),
  );
  // A comma would make one typed key fall apart into two when the value is split again. The
  // comparison with known keys is exact: if "push" is known, typing "Push" lists it and also
  // offers "Push" as a key of its own.
  const isOwnKey = wanted && !wanted.includes(",") && !known.some(({ key }) => key === wanted);
  // The typed key goes last, so with autoHighlight Enter prefers a listed match and takes the
  // typed text only if nothing matches.
  const shown = isOwnKey
    ? [
        ...matches,
        {
          key: wanted,
          label: t(I18nKey.AUTOMATION_SETUP$USE_CUSTOM_EVENT, { key: wanted }),
          group: "",
        },
      ]
    : matches;
  // Typed keys have no option, so their chips show the key itself.
  const getLabel = (key: string) => known.find((option) => option.key === key)?.label ?? key;

  function choose(next: string[]): void {
    // The combobox reports the full selection. What is new in it tells an addition from a removal,
    // which leaves this empty.
    const added = next.filter((key) => !keys.includes(key));
    const isAll = added.includes(ALL_EVENTS);
    // With "*" chosen, adding "push" gives "push"; with "push" chosen, adding "*" gives "*". A
    // removal passes next on as it is.
    const others = next.filter((key) => key !== ALL_EVENTS);
    // Beside all events a single one says nothing.
    onChange((isAll ? [ALL_EVENTS] : added.length > 0 ? others : next).join(", "));
    // Clears the search after each change, so the full list is there for the next pick.
    setQuery("");
  }

  const hint =
    keys.includes(ALL_EVENTS) && keys.length > 0
      ? I18nKey.AUTOMATION_SETUP$ALL_EVENTS_HINT
      : I18nKey.AUTOMATION_SETUP$MULTIPLE_EVENTS_HINT;
  // Without any key the input is marked invalid and the hint turns red; the empty value is still
  // passed on.
  return (
    <div className="flex flex-col gap-1.5">
      <Combobox.Root
        multiple
        // Enter takes what was typed.
        autoHighlight
        items={shown.map(({ key }) => key)}
        filter={null}
        value={keys}
        onValueChange={choose}
        inputValue={query}
        onInputValueChange={(text, { reason }) => {
          // The combobox also changes its text for reasons other than typing. Those are ignored,
          // so the query changes only by typing and by the reset in choose.
          if (reason === "input-change") setQuery(text);
        }}
        open={isOpen}
        onOpenChange={setIsOpen}
      >
        <Combobox.Chips className="border-control bg-base-secondary focus-within:border-contrast/40 focus-within:ring-contrast/20 relative flex min-h-9 flex-wrap items-center gap-1.5 rounded-lg border py-1 ps-2 pe-9 focus-within:ring-1">
          {keys.map((key) => (
            <Combobox.Chip
              key={key}
              title={key}
              className="bg-surface-raised flex max-w-full min-w-0 items-center gap-1 rounded-md px-2 py-0.5 text-xs"
            >
              <span className="truncate">{getLabel(key)}</span>
              <Combobox.ChipRemove
                aria-label={t(I18nKey.COMMON$REMOVE_NAMED, { name: getLabel(key) })}
                className="text-muted hover:text-contrast cursor-pointer"
              >
                <SvgXMark className="size-3" aria-hidden />
              </Combobox.ChipRemove>
            </Combobox.Chip>
          ))}
          <Combobox.Input
            data-testid="setup-eventKey"
            aria-label={t(I18nKey.AUTOMATION_SETUP$EVENT_KEY)}
            aria-invalid={keys.length === 0}
            placeholder={t(I18nKey.AUTOMATION_SETUP$SEARCH_EVENTS)}
            className="placeholder:text-tertiary-alt min-w-32 flex-1 border-0 bg-transparent text-sm outline-none"
          />
          <Combobox.Trigger
            aria-label={t(I18nKey.AUTOMATION_SETUP$BROWSE_EVENTS)}
            className={cn(
              autocompleteSelectorButtonClassName,
              "absolute end-1 top-1 data-popup-open:rotate-180",
            )}
          >
            <ComboboxCaretIcon />
          </Combobox.Trigger>
        </Combobox.Chips>
        <Combobox.Portal {...portalProps}>
          <Combobox.Positioner sideOffset={4} className="z-50">
            <Combobox.Popup className="border-border-subtle bg-tertiary context-menu-box-shadow w-(--anchor-width) rounded-xl border p-1">
              <Combobox.List className="settings-combobox-list-height overflow-y-auto overscroll-contain">
                {shown.map(({ key, label }) => (
                  <Combobox.Item
                    key={key}
                    value={key}
                    className={cn(dropdownItemClassName, "data-highlighted:bg-interactive-hover")}
                  >
                    <span className="flex min-w-0 flex-1 flex-col">
                      <span className="truncate">{label}</span>
                      <span className="text-muted max-w-full self-start truncate font-mono text-xs">
                        {key}
                      </span>
                    </span>
                    <Combobox.ItemIndicator>
                      <SvgCheckmark className="size-4" aria-hidden />
                    </Combobox.ItemIndicator>
                  </Combobox.Item>
                ))}
              </Combobox.List>
            </Combobox.Popup>
          </Combobox.Positioner>
        </Combobox.Portal>
      </Combobox.Root>
      <p className={cn("text-xs", keys.length === 0 ? "text-danger" : "text-muted")}>{t(hint)}</p>
    </div>
  );
}
