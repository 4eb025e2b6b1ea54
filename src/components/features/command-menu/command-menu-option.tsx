/*
 * Draws one entry of the command menu, as a link if it leads to a page and as a button if it
 * performs an action. The selection belongs to the parent: moving the mouse reports the entry's
 * index, and a plain click hands the item back to be run. Pages are true links so that a click
 * with a modifier key can be left to the browser.
 */
import { memo, type MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { buildAgentTavrelPath } from "#/utils/browser/base-path.ts";
import { cn } from "#/utils/cn.ts";
import { type CommandMenuItem, getCommandMenuTexts } from "./command-menu-items.ts";

/**
 * The dialog uses the same function for aria-activedescendant and for scrolling, so the ids agree.
 */
export const commandMenuOptionId = ({ id }: CommandMenuItem): string => `command-menu-option-${id}`;

type CommandMenuOptionProps = {
  item: CommandMenuItem;
  /** Its place among the results. */
  index: number;
  isSelected: boolean;
  /**
   * This and onRun should keep their identity between renders, or the memo would draw every option
   * again.
   */
  onSelect: (index: number) => void;
  onRun: (item: CommandMenuItem) => void;
};

/** Drawn anew only when it changes itself, not with every key. */
export const CommandMenuOption = memo(function CommandMenuOption({
  item,
  index,
  isSelected,
  onSelect,
  onRun,
}: CommandMenuOptionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { icon: Icon } = item;
  const { title, description } = getCommandMenuTexts(item, t);
  const isPage = "to" in item;
  const detailClassName = isSelected ? "text-text-secondary" : "text-muted";

  function handleClick(event: MouseEvent) {
    const hasModifier = event.metaKey || event.ctrlKey || event.shiftKey || event.altKey;
    // The browser opens the page elsewhere.
    if (isPage && hasModifier) return;
    // Keeps the link from loading the page itself, as onRun takes over. An action gets here even
    // with a modifier key held.
    event.preventDefault();
    onRun(item);
  }

  // Shared by the link and the button, so both behave alike in the list. The negative tabIndex
  // makes Tab pass over the options, which the arrow keys reach from the field.
  const attributes = {
    id: commandMenuOptionId(item),
    role: "option",
    "aria-selected": isSelected,
    tabIndex: -1,
    onClick: handleClick,
    // Not on entering: the list also moves below a mouse that rests.
    onMouseMove: () => onSelect(index),
    // The field keeps the keyboard.
    onMouseDown: (event: MouseEvent) => event.preventDefault(),
    className: cn(
      // The first one brings its heading along into view.
      "flex w-full scroll-my-2 cursor-pointer items-center gap-3 rounded-lg px-2 py-1.5 text-start first-of-type:scroll-mt-10",
      isSelected && "bg-contrast/10",
    ),
  };
  const content = (
    <>
      <span
        aria-hidden
        className={cn(
          "border-border-subtle bg-surface-raised flex size-8 shrink-0 items-center justify-center rounded-md border",
          isSelected ? "text-contrast" : "text-muted",
        )}
      >
        <Icon className="size-4.5" />
      </span>
      <span className="min-w-0 flex-1">
        <span className="text-contrast block truncate text-sm">{title}</span>
        <span className={cn("block truncate text-xs", detailClassName)}>{description}</span>
      </span>
      <span aria-hidden className={cn("shrink-0 px-1 text-xs max-md:hidden", detailClassName)}>
        {t(isPage ? I18nKey.COMMAND_MENU$GO_HINT : I18nKey.COMMAND_MENU$RUN_HINT)}
      </span>
    </>
  );
  return isPage ? (
    <a {...attributes} href={buildAgentTavrelPath(item.to)}>
      {content}
    </a>
  ) : (
    <button {...attributes} type="button">
      {content}
    </button>
  );
});
