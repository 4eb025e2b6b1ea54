/*
 * Offers the workspaces in a searchable dropdown and reports the chosen one. The text typed
 * filters all of them, and only then is the result cut to the number drawn so far, so the search
 * also finds folders that aren't drawn yet. The dropdown knows options alone; ids link them to the
 * workspaces.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { Dropdown } from "#/components/shared/dropdown/dropdown.tsx";
import { ContextMenuListItem } from "#/components/shared/menu/context-menu-list-item.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Workspace, WorkspaceParent } from "#/types/workspace.ts";
import { listWorkspaceOptions } from "./list-workspace-options.ts";

/** A parent may hold thousands of folders. More are drawn as the user scrolls towards them. */
const DRAWN_AT_ONCE = 100;

export type WorkspaceDropdownProps = {
  workspaces: readonly Workspace[];
  parents: readonly WorkspaceParent[];
  /**
   * Held by the caller; null means that none is chosen.
   */
  value: Workspace | null;
  placeholder?: string;
  disabled?: boolean;
  /** Why it is. */
  disabledTooltip?: string | null;
  /**
   * Hides the entry for managing, while the one for adding is always there.
   */
  isManageShown: boolean;
  onChange: (workspace: Workspace | null) => void;
  onAdd: () => void;
  onManage: () => void;
};

/** Chooses a folder by its name or path. */
export function WorkspaceDropdown({
  workspaces,
  parents,
  value,
  placeholder,
  disabled = false,
  disabledTooltip,
  isManageShown,
  onChange,
  onAdd,
  onManage,
}: WorkspaceDropdownProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [query, setQuery] = useState("");
  // Grows in steps. With 250 matches, 100 are drawn, then 200, then all 250; by then the count is
  // 300 and grows no further.
  const [drawnCount, setDrawnCount] = useState(DRAWN_AT_ONCE);
  const otherLabel = t(I18nKey.HOME$WORKSPACE_GROUP_OTHER);
  // Scrolling changes only the slice below, so it doesn't filter thousands of folders again.
  const options = useMemo(
    () => listWorkspaceOptions(workspaces, parents, query, otherLabel),
    [workspaces, parents, query, otherLabel],
  );

  const name = t(I18nKey.HOME$WORKSPACE_PLACEHOLDER);
  // A choice is looked up among all the workspaces, not just the matches. Clearing the field gives
  // no option, hence null.
  const dropdown = (
    <Dropdown
      testId="workspace-dropdown"
      options={options.slice(0, drawnCount)}
      value={value && { value: value.id, label: value.name, title: value.path }}
      onChange={(option) => onChange(workspaces.find(({ id }) => id === option?.value) ?? null)}
      onQueryChange={(text) => {
        setQuery(text);
        // Another text gives another list, which starts again with its first 100.
        setDrawnCount(DRAWN_AT_ONCE);
      }}
      onNearEnd={() => {
        if (drawnCount < options.length) setDrawnCount(drawnCount + DRAWN_AT_ONCE);
      }}
      placeholder={value?.name ?? placeholder ?? name}
      ariaLabel={name}
      emptyMessage={t(I18nKey.HOME$NO_WORKSPACES)}
      disabled={disabled}
      clearable
      matchTriggerWidth
      tallMenu
      footer={
        <>
          <ContextMenuListItem testId="add-workspace" onClick={onAdd}>
            {t(I18nKey.HOME$ADD_WORKSPACES)}
          </ContextMenuListItem>
          {isManageShown && (
            <ContextMenuListItem testId="manage-workspaces-item" onClick={onManage}>
              {t(I18nKey.HOME$MANAGE_WORKSPACES)}
            </ContextMenuListItem>
          )}
        </>
      }
    />
  );
  // A wrapper is added only when there is something to explain, whether or not the field is
  // disabled.
  if (!disabledTooltip) return dropdown;
  return (
    <StyledTooltip content={disabledTooltip} placement="top">
      <div>{dropdown}</div>
    </StyledTooltip>
  );
}
