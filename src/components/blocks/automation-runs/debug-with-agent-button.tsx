/*
 * Gives a button that builds a debugging prompt from the run, its automation and the error output,
 * and hands it to useOpenNewConversation as the query of a new conversation.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useOpenNewConversation } from "#/hooks/launch/use-open-new-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { buildDebugAutomationPrompt } from "./build-debug-prompt.ts";

type DebugWithAgentButtonProps = { automation: Automation; run: AutomationRun; stderr: string };

/** Opens a conversation in which an agent looks for the reason of a failure. */
export function DebugWithAgentButton({ automation, run, stderr }: DebugWithAgentButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const openNewConversation = useOpenNewConversation();
  const [isStarting, setIsStarting] = useState(false);
  async function start() {
    // Set before the await, so the button is disabled while the conversation is being opened and a
    // second press can't open another.
    setIsStarting(true);
    // The prompt is built at the press, from the stderr of the latest render.
    await openNewConversation({ query: buildDebugAutomationPrompt(run, automation, stderr) });
    setIsStarting(false);
  }
  return (
    <BrandButton
      type="button"
      variant="primary"
      isDisabled={isStarting}
      aria-busy={isStarting}
      onClick={() => void start()}
      className="shrink-0 self-end"
    >
      {t(I18nKey.AUTOMATIONS$DETAIL$DEBUG_WITH_VELQUIN)}
    </BrandButton>
  );
}
