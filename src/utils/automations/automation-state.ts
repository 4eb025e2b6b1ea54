import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { Automation } from "#/types/automation.ts";

export type AutomationDisplayState = "draft" | "active" | "inactive";

export function getAutomationDisplayState({ state, enabled }: Automation): AutomationDisplayState {
  if (state === "DRAFT") return "draft";
  if (state === "ACTIVE" || state === "INACTIVE") return state === "ACTIVE" ? "active" : "inactive";
  return enabled ? "active" : "inactive";
}

/** What the test of a draft has made. Nothing starts it by itself. */
export const isDraftAutomation = (automation: Automation): boolean =>
  getAutomationDisplayState(automation) === "draft";

/** Each of its runs goes on with one conversation, whose sandbox therefore stays anyway. */
export const isContinueConversationTrigger = ({ trigger }: Automation): boolean =>
  trigger.type === "event" && trigger.destination === "continue_conversation";

const MANUAL_DISABLE_REASONS = ["manual", "manual_delete"];

export const hasAutomationDisabledReason = ({ enabled, disabled_reason }: Automation): boolean =>
  !enabled && Boolean(disabled_reason);

const isManuallyDisabled = ({ disabled_reason, disabled_detail }: Automation): boolean =>
  MANUAL_DISABLE_REASONS.includes(disabled_reason ?? "") || disabled_detail?.source === "user";

/** Why it is off: that a person wanted it, or what the backend says. */
export function getAutomationDisabledReason(automation: Automation, t: TFunction): string | null {
  if (!hasAutomationDisabledReason(automation)) return null;
  return isManuallyDisabled(automation)
    ? t(I18nKey.AUTOMATIONS$DETAIL$DISABLED_MANUAL)
    : (automation.disabled_reason ?? null);
}
