/*
 * Lists named items, each with a switch and, where allowed, a delete button and a description. It
 * keeps no state: the switches show what the parent passes as selected, and a toggle or deletion
 * only reports the name. The parent must pass new props before the list changes.
 */
import { Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlSwitchDescriptionClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { SettingsSwitch } from "./settings-switch.tsx";

/**
 * The name serves as React key and as part of the test ids, so it must be unique within a list.
 */
export type ProfileScopeItem = { name: string; description?: string | null };

type ProfileScopeListProps = {
  testId: string;
  /**
   * Rows keep this order. A selected name that is not among the items gets no row.
   */
  items: ProfileScopeItem[];
  /** The names that are switched on. */
  selected: string[];
  isDisabled?: boolean;
  /**
   * Gets the new position of the switch. Without this callback the switches are disabled, which
   * makes the list read-only.
   */
  onToggle?: (name: string, isOn: boolean) => void;
  onDelete?: (name: string) => void;
  /**
   * A delete button needs both onDelete and its name in here. The default is an empty list, so
   * onDelete alone shows no button.
   */
  deletableNames?: string[];
  /**
   * Disables the delete buttons and leaves the switches usable; isDisabled does the opposite.
   */
  isDeleteDisabled?: boolean;
};

/** What a profile may use, each with a switch. */
export function ProfileScopeList({
  testId,
  items,
  selected,
  isDisabled = false,
  onToggle,
  onDelete,
  deletableNames = [],
  isDeleteDisabled = false,
}: ProfileScopeListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ul data-testid={`${testId}-list`} className="flex flex-col gap-3">
      {items.map(({ name, description }) => (
        <li key={name} className="flex flex-col gap-1">
          <div className="flex items-center justify-between gap-2">
            <SettingsSwitch
              testId={`${testId}-${name}`}
              name={`${testId}-${name}`}
              isToggled={selected.includes(name)}
              isDisabled={isDisabled || !onToggle}
              onToggle={(isOn) => onToggle?.(name, isOn)}
            >
              <span className="truncate font-mono" title={name}>
                {name}
              </span>
            </SettingsSwitch>
            {onDelete && deletableNames.includes(name) && (
              <button
                type="button"
                data-testid={`${testId}-delete-${name}`}
                aria-label={t(I18nKey.PROJECTS$FILE_DELETE, { name })}
                disabled={isDeleteDisabled}
                onClick={() => onDelete(name)}
                className="text-muted hover:text-danger shrink-0 cursor-pointer rounded-md p-1 disabled:cursor-not-allowed disabled:opacity-60"
              >
                <Trash2 className="size-4" aria-hidden />
              </button>
            )}
          </div>
          {description && (
            <p className={cn("text-muted text-xs", formControlSwitchDescriptionClassName)}>
              <bdi>{description}</bdi>
            </p>
          )}
        </li>
      ))}
    </ul>
  );
}
