/*
 * Draws groups of checkbox rows by which a catalogue is narrowed, each row with its count. Nothing
 * is stored here: a press goes from the row through the rail to `onToggle` with the group's id and
 * the row's value, and the change becomes visible when the owner passes new groups. The same rail
 * serves beside a catalogue and inside the filters dialog.
 */
import { type ComponentType, type SVGProps, useId } from "react";
import { useTranslation } from "react-i18next";
import type { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { cn } from "#/utils/cn.ts";

/**
 * A row brings either a key to translate or a finished label. If it has both, the finished label
 * is shown.
 */
export type SkillFacetRowView = {
  /**
   * Has to be unique within its group, because it is the React key of the row. It is also what
   * `onToggle` receives and the end of the test id.
   */
  value: string;
  /** How many items there are with the value. */
  count: number;
  checked: boolean;
  /**
   * The row stays in place and can still be focused, but a press does nothing.
   */
  disabled: boolean;
  /**
   * A component and not an element, so that the row can set its size and colour.
   */
  icon?: ComponentType<SVGProps<SVGSVGElement>>;
} & ({ labelKey: I18nKey } | { label: string });

/** The values of one property by which a catalogue can be narrowed. */
export type SkillFacetGroupView<GroupId extends string = string> = {
  /**
   * Becomes part of an element id that `aria-labelledby` refers to. That attribute separates ids
   * by spaces, so an id with a space in it would break the link to the heading.
   */
  id: GroupId;
  labelKey: I18nKey;
  rows: readonly SkillFacetRowView[];
};

/**
 * `onToggle` takes no arguments because the rail has already bound the group and the value to it.
 */
type SkillFacetRowProps = { row: SkillFacetRowView; testId: string; onToggle: () => void };

function SkillFacetRow({ row, testId, onToggle }: SkillFacetRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Renamed to `Icon` because JSX reads a lower-case name as an HTML tag.
  const { count, checked, disabled, icon: Icon } = row;
  // `aria-disabled` only announces the state and does not stop clicks, which is why the handler is
  // left out as well.
  return (
    <button
      type="button"
      role="checkbox"
      aria-checked={checked}
      // It keeps the focus when the press that emptied it came from the keyboard.
      aria-disabled={disabled}
      data-testid={testId}
      onClick={disabled ? undefined : onToggle}
      className={cn(
        "focus-visible:outline-focus text-foreground flex w-full min-w-0 items-center gap-2 rounded-md px-2 py-1.5 text-start text-sm focus-visible:outline-2",
        disabled ? "cursor-not-allowed opacity-50" : "hover:bg-interactive-hover cursor-pointer",
      )}
    >
      <span
        aria-hidden
        className={cn(
          "flex size-4 shrink-0 items-center justify-center rounded-sm border",
          checked ? "border-contrast bg-contrast text-contrast-foreground" : "border-border-input",
        )}
      >
        {checked && <SvgCheckmark className="size-3 [&_path]:fill-current" />}
      </span>
      {Icon && <Icon className="text-muted size-4 shrink-0" aria-hidden />}
      <span className="min-w-0 flex-1 wrap-anywhere">
        {"label" in row ? row.label : t(row.labelKey)}
      </span>
      <span className="text-muted shrink-0 text-xs tabular-nums">{count}</span>
    </button>
  );
}

export type SkillFacetRailProps<GroupId extends string> = {
  groups: readonly SkillFacetGroupView<GroupId>[];
  onToggle: (groupId: GroupId, value: string) => void;
  className?: string;
};

/** What a catalogue can be narrowed by. */
export function SkillFacetRail<GroupId extends string>({
  groups,
  onToggle,
  className,
}: SkillFacetRailProps<GroupId>) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The rail and the dialog may both be on the page.
  const idPrefix = useId();
  // Without groups not even the wrapper is drawn, so its `className` takes up no width. The hooks
  // stay above this return, since they must run in every rendering.
  if (groups.length === 0) return null;
  return (
    <div data-testid="skill-facet-rail" className={cn("flex flex-col gap-5", className)}>
      {groups.map(({ id, labelKey, rows }) => (
        <div
          key={id}
          role="group"
          aria-labelledby={`${idPrefix}${id}`}
          data-testid={`skill-facet-group-${id}`}
        >
          <p
            id={`${idPrefix}${id}`}
            className="text-muted px-2 pb-1 text-xs font-medium tracking-wide uppercase"
          >
            {t(labelKey)}
          </p>
          {rows.map((row) => (
            <SkillFacetRow
              key={row.value}
              row={row}
              testId={`skill-facet-${id}-${row.value}`}
              onToggle={() => onToggle(id, row.value)}
            />
          ))}
        </div>
      ))}
    </div>
  );
}
