/*
 * Shows the chosen workspace or repository as a row of buttons, with one button at the end that
 * clears the choice. It holds no state: the values come from the parent, and each press goes back
 * to it through a callback. A workspace comes with its mode selector, a repository with its
 * branch.
 */
import { X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { GitControlBarBranchButton } from "#/components/blocks/git/git-control-bar-branch-button.tsx";
import { GitControlBarRepoButton } from "#/components/blocks/git/git-control-bar-repo-button.tsx";
import type { WorkspaceModeSelectorProps } from "#/components/blocks/workspaces/workspace-mode-selector.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import type { Workspace } from "#/types/workspace.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { WorkspaceModeSelector } from "./later-choices.ts";

/**
 * The parent renders the bar only when a workspace or a repository is set. With neither, the clear
 * button would stand alone.
 */
type HomeSelectionBarProps = {
  /** A folder of the agent server's machine, with how it is to be used. */
  workspace: Workspace | null;
  /**
   * Typed by the selector's own props, so that a change there shows up here when types are
   * checked. The mode matters only together with a workspace.
   */
  mode: WorkspaceModeSelectorProps["value"];
  /**
   * An empty list hides the selector, and the workspace's name then stands by itself.
   */
  modeOptions: WorkspaceModeSelectorProps["options"];
  /** A repository of a cloud. */
  repository: RepositoryChoice | null;
  /**
   * Opens the choice anew. Only the workspace button gets it; the repository and branch buttons
   * have no press handler, so another repository is picked after clearing.
   */
  onWorkspacePress: () => void;
  onModeChange: WorkspaceModeSelectorProps["onChange"];
  /**
   * Does not say what is to be cleared; the parent works that out from its own state.
   */
  onClear: () => void;
};

/** Shows where the next conversation is to work. */
export function HomeSelectionBar({
  workspace,
  mode,
  modeOptions,
  repository: choice,
  onWorkspacePress,
  onModeChange,
  onClear,
}: HomeSelectionBarProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Serves as tooltip and as accessible name, because the button holds nothing but an icon hidden
  // from screen readers.
  const clear = t(I18nKey.COMMON$CLEAR_SELECTION);
  return (
    <div data-testid="home-selection" className="flex min-w-0 flex-wrap items-center gap-1">
      {workspace && (
        <>
          <GitControlBarRepoButton
            workspaceName={workspace.name}
            workspacePath={workspace.path}
            onClick={onWorkspacePress}
          />
          {modeOptions.length > 0 && (
            <WorkspaceModeSelector
              value={mode}
              options={modeOptions}
              backendKind="local"
              onChange={onModeChange}
            />
          )}
        </>
      )}
      {choice && (
        <>
          <GitControlBarRepoButton
            selectedRepository={choice.repository.full_name}
            gitProvider={choice.provider}
          />
          <GitControlBarBranchButton
            selectedBranch={choice.branch.name}
            selectedRepository={choice.repository.full_name}
            gitProvider={choice.provider}
          />
        </>
      )}
      <StyledTooltip content={clear} placement="top">
        <button
          type="button"
          aria-label={clear}
          onClick={onClear}
          className={cn(
            formControlMutedIconButtonClassName,
            "size-6 shrink-0 pointer-coarse:size-11",
          )}
        >
          <X size={14} aria-hidden />
        </button>
      </StyledTooltip>
    </div>
  );
}
