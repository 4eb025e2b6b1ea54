/*
 * Shows a lock with a tooltip when the agent asks before it acts. The conversation's own policy
 * decides if there is one, and the user's settings only if there is none.
 */
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgLock } from "#/icons/lock.tsx";

export function ConfirmationModeIndicator() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings } = useSettings();
  // The agent goes by what held when it began, and not by what the user has changed since.
  const policy = useConversationRecord().data?.confirmation_policy;
  // With the policy "NeverConfirm" the lock stays away even if the setting is on now. With neither
  // policy nor settings loaded the value is undefined, and nothing shows.
  const isAsking = policy ? policy.kind !== "NeverConfirm" : settings?.confirmation_mode;
  if (!isAsking) return null;
  // Used for the tooltip and as the accessible name, since the icon has no text.
  const label = t(I18nKey.COMMON$CONFIRMATION_MODE_ENABLED);
  return (
    <StyledTooltip content={label} placement="top">
      <span
        role="img"
        aria-label={label}
        className="bg-surface-raised border-border pointer-events-auto flex size-7 items-center justify-center rounded-md border"
      >
        <SvgLock width={15} height={15} />
      </span>
    </StyledTooltip>
  );
}
