/*
 * Renders one button for each git request and, on a click, sends the matching prompt as the user's
 * message. The table `BUTTONS` ties a label to its icon, tracking method and prompt builder, so a
 * new request needs just another entry. The buttons come back as a bare array without a wrapper,
 * which makes them direct items of the parent's flex row.
 */
import { useTranslation } from "react-i18next";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgPullRequest } from "#/icons/pull-request.tsx";
import { SvgPull } from "#/icons/pull.tsx";
import { SvgPush } from "#/icons/push.tsx";
import { formControlMutedPillClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  getCreatePullRequestPrompt,
  getGitPullPrompt,
  getGitPushPrompt,
} from "#/utils/git/git-prompts.ts";

/**
 * `as const` keeps the event names as literal types: the compiler can then check that
 * `tracking[event]` is a method to be called without arguments. The labels serve as React keys
 * too, so no two entries may share one.
 */
const BUTTONS = [
  {
    label: I18nKey.COMMON$PULL,
    Icon: SvgPull,
    event: "trackPullButtonClick",
    getPrompt: getGitPullPrompt,
  },
  {
    label: I18nKey.COMMON$PUSH,
    Icon: SvgPush,
    event: "trackPushButtonClick",
    getPrompt: getGitPushPrompt,
  },
  {
    label: I18nKey.COMMON$PULL_REQUEST,
    Icon: SvgPullRequest,
    event: "trackCreatePrButtonClick",
    getPrompt: getCreatePullRequestPrompt,
  },
] as const;

type GitPromptButtonsProps = {
  provider: string;
  disabled: boolean;
  onSuggestionsClick: (prompt: string) => void;
};

/** What is usually asked of an agent that has changed a repository. */
export function GitPromptButtons({
  provider,
  disabled,
  onSuggestionsClick,
}: GitPromptButtonsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const tracking = useTracking();
  return BUTTONS.map(({ label, Icon, event, getPrompt }) => (
    <button
      key={label}
      type="button"
      title={t(label)}
      disabled={disabled}
      onClick={() => {
        tracking[event]();
        // The prompt is built at the click, from the provider of the latest render.
        onSuggestionsClick(getPrompt(provider));
      }}
      className={cn(
        formControlMutedPillClassName,
        "text-contrast disabled:text-muted shrink-0 py-0.5 disabled:cursor-not-allowed disabled:opacity-50",
      )}
    >
      <Icon aria-hidden width={12} height={12} />
      {t(label)}
    </button>
  ));
}
