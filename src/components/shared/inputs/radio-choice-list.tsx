/*
 * Renders a group of native radio buttons, with optional buttons in each row to edit or delete
 * that choice. The parent owns the selection: picking a choice reports its name, and the mark
 * moves only when that name comes back as the selected one. Editing and deleting report a name in
 * the same way and change nothing here.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

type RadioChoice = {
  /**
   * Identifies the choice: it is the React key, the value of the radio button and what the
   * callbacks receive. It must be unique in the list, even where a label is shown instead.
   */
  name: string;
  /** Shown in place of the name. */
  label?: string;
  /**
   * Kept to one line and cut off if too long; the tooltip holds the full text.
   */
  description?: string;
  /** False for a fixed choice, such as "none", which nobody can edit or delete. */
  selectable?: boolean;
};

type RadioChoiceListProps = {
  label: string;
  /** Of the radio group. */
  name: string;
  /**
   * Starts the test id of each row: "model" and a choice "a" give "model-a".
   */
  testId: string;
  choices: RadioChoice[];
  /**
   * The name, not the label, of the checked choice. If it matches none, no radio button is
   * checked.
   */
  selected: string;
  onSelect: (name: string) => void;
  /**
   * Without it no row has an edit button. With it, rows that are not selectable still go without;
   * onDelete follows the same rule.
   */
  onEdit?: (name: string) => void;
  onDelete?: (name: string) => void;
  /**
   * Goes to the fieldset, through which the browser disables the radio buttons and the row buttons
   * together.
   */
  disabled?: boolean;
};

const BUTTON_CLASS =
  "shrink-0 cursor-pointer rounded-md px-2 py-1 text-xs disabled:cursor-not-allowed disabled:opacity-60";

/** One choice of several that can also be changed and deleted where they are listed. */
export function RadioChoiceList({
  label,
  name: groupName,
  testId,
  choices,
  selected,
  onSelect,
  onEdit,
  onDelete,
  disabled = false,
}: RadioChoiceListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <fieldset disabled={disabled} className="flex min-w-0 flex-col gap-2.5">
      <legend className="mb-2.5 text-sm">{label}</legend>
      <div className="border-border-subtle divide-border-subtle max-h-56 divide-y overflow-y-auto rounded-lg border">
        {choices.map(({ name, label: choiceLabel = name, description, selectable = true }) => (
          <div key={name} data-testid={`${testId}-${name}`} className="flex items-center gap-2 p-3">
            <label className="flex min-w-0 flex-1 cursor-pointer items-center gap-3">
              <input
                type="radio"
                name={groupName}
                value={name}
                checked={selected === name}
                onChange={() => onSelect(name)}
                className="accent-contrast shrink-0"
              />
              <span className="flex min-w-0 flex-col">
                <span className="truncate text-sm" title={choiceLabel}>
                  {choiceLabel}
                </span>
                {description && (
                  <span className="text-muted truncate text-xs" title={description}>
                    {description}
                  </span>
                )}
              </span>
            </label>
            {selectable && onEdit && (
              <button
                type="button"
                aria-label={t(I18nKey.MCP$EDIT_SERVER_ARIA, { name })}
                onClick={() => onEdit(name)}
                className={cn(BUTTON_CLASS, "text-muted hover:text-contrast")}
              >
                {t(I18nKey.BUTTON$EDIT)}
              </button>
            )}
            {selectable && onDelete && (
              <button
                type="button"
                aria-label={t(I18nKey.PROJECTS$FILE_DELETE, { name })}
                onClick={() => onDelete(name)}
                className={cn(BUTTON_CLASS, "text-danger hover:underline")}
              >
                {t(I18nKey.BUTTON$DELETE)}
              </button>
            )}
          </div>
        ))}
      </div>
    </fieldset>
  );
}
