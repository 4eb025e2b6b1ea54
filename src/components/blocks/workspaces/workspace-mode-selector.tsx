/*
 * Offers the workspace modes it is given as a radio menu behind a pill that shows the current one.
 * Icon and label come from tables keyed by mode, except that one label also depends on the kind of
 * backend. The component holds no value of its own: a choice goes out through onChange, and the
 * pill changes only when the parent passes the new value back.
 */
import { Menu } from "@base-ui/react/menu";
import { Container, GitBranch, type LucideIcon } from "lucide-react";
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { GitRepoIcon } from "#/icons/git-repo-icon.tsx";
import type { WorkspaceMode } from "#/types/app-conversation.ts";
import { ComboboxCaret } from "#/ui/combobox-caret.tsx";
import {
  contextMenuItemClassName,
  dropdownListClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedPillClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * The Record type makes the compiler ask for an icon as soon as a mode is added to WorkspaceMode.
 */
const ICON: Record<WorkspaceMode, LucideIcon | ComponentType<{ className?: string }>> = {
  local_repo: GitRepoIcon,
  new_worktree: GitBranch,
  docker_container: Container,
};

/**
 * Holds keys rather than texts, since the translation is only at hand inside the component. Read
 * it through labelOf, which handles the cloud case.
 */
const LABEL_KEY: Record<WorkspaceMode, I18nKey> = {
  local_repo: I18nKey.COMMON$WORKSPACE_MODE_LOCAL_REPO,
  new_worktree: I18nKey.COMMON$WORKSPACE_MODE_NEW_WORKTREE,
  docker_container: I18nKey.COMMON$WORKSPACE_MODE_DOCKER_CONTAINER,
};

export type WorkspaceModeSelectorProps = {
  value: WorkspaceMode;
  /**
   * The menu lists exactly these, in this order. The value is shown on the pill even if it isn't
   * among them.
   */
  options: readonly WorkspaceMode[];
  /**
   * Affects only the wording, not which modes are offered.
   */
  backendKind: "local" | "cloud";
  onChange: (mode: WorkspaceMode) => void;
};

/** Chooses whether a conversation works in the folder itself or apart from it. */
export function WorkspaceModeSelector({
  value,
  options,
  backendKind,
  onChange,
}: WorkspaceModeSelectorProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The popup is rendered through a portal, outside this component's place in the page, so it
  // takes these props along.
  const portalProps = useAppearancePortalProps();

  // Serves both the pill and the menu rows, so the two can't differ. For example, local_repo on a
  // cloud backend gets the cloud repository text, while new_worktree reads the same on both
  // backends.
  function labelOf(mode: WorkspaceMode): string {
    const isCloudRepository = mode === "local_repo" && backendKind === "cloud";
    return t(isCloudRepository ? I18nKey.COMMON$WORKSPACE_MODE_CLOUD_REPO : LABEL_KEY[mode]);
  }

  // The capital letter is needed: JSX takes a lower-case tag for an HTML element.
  const ValueIcon = ICON[value];
  // With modal off, the rest of the page stays usable while the menu is open. The caret is given a
  // fixed isOpen because the trigger's popup-open data attribute turns it through the group class,
  // without any state here.
  return (
    <Menu.Root modal={false}>
      <Menu.Trigger
        data-testid="workspace-mode-selector"
        aria-label={labelOf(value)}
        className={cn(formControlMutedPillClassName, "group shrink-0 py-0.5")}
      >
        <ValueIcon aria-hidden className="size-4 shrink-0" />
        {labelOf(value)}
        <ComboboxCaret isOpen={false} className="size-3.5 group-data-popup-open:rotate-180" />
      </Menu.Trigger>
      <Menu.Portal {...portalProps}>
        <Menu.Positioner sideOffset={4} align="start" className="z-50">
          <Menu.Popup
            className={cn(
              dropdownListClassName,
              "border-border-subtle bg-tertiary min-w-40 rounded-md border p-1 shadow-lg outline-none",
            )}
          >
            <Menu.RadioGroup value={value} onValueChange={onChange}>
              {options.map((mode) => {
                // Looked up for each row, since a row shows its own mode's icon and not that of
                // the current value.
                const Icon = ICON[mode];
                return (
                  <Menu.RadioItem
                    key={mode}
                    value={mode}
                    closeOnClick
                    className={cn(
                      contextMenuItemClassName,
                      "data-highlighted:bg-interactive-hover outline-none",
                    )}
                  >
                    <Icon aria-hidden className="size-4 shrink-0" />
                    <span className="flex-1">{labelOf(mode)}</span>
                    <Menu.RadioItemIndicator>
                      <SvgCheckmark className="size-4" aria-hidden />
                    </Menu.RadioItemIndicator>
                  </Menu.RadioItem>
                );
              })}
            </Menu.RadioGroup>
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
