/*
 * Draws a pill button whose icon and label depend on the kind of backend, and reports the press.
 * If there is a reason why it can't be pressed, a tooltip is put around it, with an element in
 * between that can still be hovered and focused.
 */
import { FolderOpen } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { GitRepoIcon } from "#/icons/git-repo-icon.tsx";
import { formControlMutedPillClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

export type OpenWorkspaceButtonProps = {
  /**
   * "local" offers a workspace folder, "cloud" a repository.
   */
  kind: "local" | "cloud";
  onPress: () => void;
  /**
   * Independent of the tooltip: a disabled button without a reason is returned bare.
   */
  disabled?: boolean;
  /** Why it can't be pressed. */
  disabledTooltip?: string | null;
};

/** Lets the user choose where a conversation is to work. */
export function OpenWorkspaceButton({
  kind,
  onPress,
  disabled = false,
  disabledTooltip,
}: OpenWorkspaceButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isLocal = kind === "local";
  const button = (
    <button
      type="button"
      data-testid="open-workspace-button"
      onClick={onPress}
      disabled={disabled}
      className={cn(
        formControlMutedPillClassName,
        "shrink-0 py-0.5 disabled:cursor-not-allowed disabled:opacity-60",
      )}
    >
      {isLocal ? <FolderOpen size={16} aria-hidden /> : <GitRepoIcon className="size-4" />}
      {t(isLocal ? I18nKey.HOME$OPEN_WORKSPACE : I18nKey.COMMON$OPEN_REPOSITORY)}
    </button>
  );
  // Null, undefined and an empty text all mean that there is nothing to explain.
  if (!disabledTooltip) return button;
  // The wrapper is a tab stop only while the button is disabled. Otherwise the button takes the
  // focus itself, and a second stop would be in the way.
  return (
    <StyledTooltip content={disabledTooltip} placement="top">
      {/* A disabled button hears neither pointer nor keyboard. */}
      <span className="inline-flex" tabIndex={disabled ? 0 : undefined}>
        {button}
      </span>
    </StyledTooltip>
  );
}
