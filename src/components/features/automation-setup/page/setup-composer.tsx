/*
 * Shows a chat composer that starts a conversation about the form `formId`, either from what the
 * user submits or from a `question` handed in by the parent. Both end in the same start function,
 * and the composer counts as pending while a start is under way or no form id is known.
 */
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "react-i18next";
import { ChatComposer } from "#/components/blocks/composer/chat-composer.tsx";
import { MinimalComposerProvider } from "#/components/blocks/composer/minimal-composer-context.tsx";
import { useStartSetupConversationFromPage } from "#/components/blocks/launch/use-start-automation-setup.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Below the form: whoever writes here goes on with an agent. So does a question that the form asks. */
export function SetupComposer({
  formId,
  question,
}: {
  /** None while it isn't there. */
  formId: string | null;
  question: string | null;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { startConversationFromPrompt, isPending } = useStartSetupConversationFromPage(formId);
  // An effect event keeps this function out of the effect's dependencies: a render that brings a
  // new function doesn't send the same question again.
  const ask = useEffectEvent(startConversationFromPrompt);
  useEffect(() => {
    if (question) ask(question);
  }, [question]);
  return (
    <MinimalComposerProvider enabled minimal>
      <ChatComposer
        isNewConversationPending={isPending || !formId}
        persistDraft={false}
        placeholder={t(I18nKey.AUTOMATION_SETUP$DOCKED_COMPOSER_PLACEHOLDER)}
        onSubmit={startConversationFromPrompt}
      />
    </MinimalComposerProvider>
  );
}
