/*
 * Renders the play button that resumes a stopped agent. It shows only an icon, so its name for
 * screen readers comes from the translated aria-label.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { PlayIcon } from "#/icons/play-icon.tsx";
import { statusButtonClassName } from "./status-button-class.ts";

export function ResumeAgentButton({
  onAgentResumed,
  disabled = false,
}: {
  /**
   * Called on the click itself, before anything has been resumed.
   */
  onAgentResumed: () => void;
  disabled?: boolean;
}) {
  const { t } = useTranslation("velquin");
  return (
    <button
      type="button"
      data-testid="resume-agent-button"
      aria-label={t(I18nKey.AGENT$RESUME_TASK)}
      disabled={disabled}
      onClick={onAgentResumed}
      className={statusButtonClassName}
    >
      <PlayIcon className="size-4" />
    </button>
  );
}
