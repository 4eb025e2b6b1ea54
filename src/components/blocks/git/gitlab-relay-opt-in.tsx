/*
 * Renders two nested choices whose values the parent owns: whether to use the relay, and whether
 * pushing through it is allowed. The push box and the alert about an invalid selection appear only
 * while the relay is in use.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

export type GitlabRelayOptInProps = {
  useRelay: boolean;
  /**
   * Unticking the relay hides this box but doesn't report a change of it, so the parent still
   * holds the old value and has to read it together with useRelay.
   */
  allowPush: boolean;
  /** The relay can't serve the choice any more. */
  invalid: boolean;
  disabled?: boolean;
  onUseChange: (checked: boolean) => void;
  onAllowPushChange: (checked: boolean) => void;
};

/** Lets a conversation reach a private GitLab repository through the organisation's relay. */
export function GitlabRelayOptIn({
  useRelay,
  allowPush,
  invalid,
  disabled = false,
  onUseChange,
  onAllowPushChange,
}: GitlabRelayOptInProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Unique for each instance, so the description is tied to the right checkbox even if the
  // component is on the page twice.
  const descriptionId = useId();
  const labelClassName = cn(
    "flex w-fit items-center gap-2",
    disabled ? "cursor-not-allowed opacity-60" : "cursor-pointer",
  );
  return (
    <div data-testid="gitlab-relay-opt-in" className="flex flex-col gap-1.5 text-sm">
      <label className={labelClassName}>
        <input
          type="checkbox"
          checked={useRelay}
          disabled={disabled}
          aria-describedby={descriptionId}
          onChange={({ target }) => onUseChange(target.checked)}
        />
        {t(I18nKey.HOME$GITLAB_RELAY_USE)}
      </label>
      <p id={descriptionId} className="text-muted ps-5 text-xs">
        {t(I18nKey.HOME$GITLAB_RELAY_DESCRIPTION)}
      </p>
      {useRelay && invalid && (
        <ErrorAlert>{t(I18nKey.HOME$GITLAB_RELAY_SELECTION_INVALID)}</ErrorAlert>
      )}
      {useRelay && (
        <label className={cn(labelClassName, "ms-5")}>
          <input
            type="checkbox"
            checked={allowPush}
            disabled={disabled}
            onChange={({ target }) => onAllowPushChange(target.checked)}
          />
          {t(I18nKey.HOME$GITLAB_RELAY_ALLOW_PUSH)}
        </label>
      )}
    </div>
  );
}
