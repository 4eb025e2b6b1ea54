/*
 * Takes the user's first message, creates a conversation with it, opens that and then reports the
 * launch. Submitting the form, the send button and the retry button all end in the same function,
 * which refuses to run twice at once. The text, the state of the creation and a ref decide
 * together whether a launch may start. The recommended automations below the form are a second way
 * to a launch and report it through the same callback.
 */
import { type FormEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { RecommendedAutomations } from "#/components/blocks/automation-templates/later-launcher.ts";
import { ChatSendButton } from "#/components/blocks/composer/chat-send-button.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useCreateConversation } from "#/hooks/launch/use-create-conversation.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlSettingsFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { OnboardingStep } from "./onboarding-step.tsx";

type SayHelloStepProps = {
  onBack: () => void;
  /**
   * Leaves the onboarding without a conversation from this step.
   */
  onClose: () => void;
  /** The conversation exists, and the page shows it. */
  onLaunched: () => void;
};

/** Where the first conversation begins. */
export function SayHelloStep({ onBack, onClose, onLaunched }: SayHelloStepProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const create = useCreateConversation();
  // Translated once, at the first rendering, so a later change of language doesn't overwrite what
  // the user has typed. The placeholder does follow the language.
  const [message, setMessage] = useState(() => t(I18nKey.ONBOARDING$HELLO_DEFAULT_MESSAGE));
  /** Known before the next rendering: a second key press may come sooner. */
  const isInFlight = useRef(false);
  // Without a gap before the way to the conversation begins: the text would be read out a second time.
  const isLaunching = useIsCreatingConversation() || create.isSuccess;
  // Spaces alone don't count as a message, since they trim to nothing.
  const canSubmit = message.trim() !== "" && !isLaunching;

  async function launch(): Promise<void> {
    // canSubmit is as old as the last rendering, while the ref is current. Two presses in between
    // both see canSubmit as true, and the ref stops the second.
    if (!canSubmit || isInFlight.current) return;
    // Released on failure only, which lets the user try again. After a success the step stays
    // locked until it is gone.
    isInFlight.current = true;
    try {
      const { conversation_id } = await create.mutateAsync({
        query: message.trim(),
        entryPoint: "onboarding_say_hello",
      });
      // Awaited before the launch is reported: the parent closes the dialog on that report, and
      // the user should then see the conversation, not the page from before.
      await navigate(`/conversations/${conversation_id}`);
      onLaunched();
    } catch {
      // The mutation has told the user.
      isInFlight.current = false;
    }
  }

  function handleSubmit(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    void launch();
  }

  return (
    <OnboardingStep
      testId="onboarding-step-say-hello"
      title={t(I18nKey.ONBOARDING$HELLO_TITLE)}
      subtitle={t(I18nKey.ONBOARDING$HELLO_SUBTITLE)}
      actions={
        <>
          <BrandButton
            testId="onboarding-hello-back"
            type="button"
            variant="secondary"
            isDisabled={isLaunching}
            onClick={onBack}
          >
            {t(I18nKey.ONBOARDING$BACK)}
          </BrandButton>
          <BrandButton
            testId="onboarding-hello-close"
            type="button"
            variant="secondary"
            isDisabled={isLaunching}
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CLOSE)}
          </BrandButton>
        </>
      }
    >
      <form
        data-testid="onboarding-hello-input-form"
        onSubmit={handleSubmit}
        className="flex items-center gap-2"
      >
        <input
          data-testid="onboarding-hello-input"
          type="text"
          aria-label={t(I18nKey.ONBOARDING$HELLO_TITLE)}
          placeholder={t(I18nKey.ONBOARDING$HELLO_DEFAULT_MESSAGE)}
          value={message}
          onChange={(event) => setMessage(event.target.value)}
          disabled={isLaunching}
          className={formControlSettingsFieldClassName}
          onKeyDown={(event) => {
            // In a field of one line, browsers submit the form on Shift+Enter as they do on Enter.
            // This keeps the first from sending the message.
            if (event.key === "Enter" && event.shiftKey) event.preventDefault();
          }}
        />
        <ChatSendButton
          handleSubmit={() => void launch()}
          disabled={!canSubmit}
          isPending={isLaunching}
        />
      </form>
      {isLaunching && (
        <p role="status" className="text-muted text-sm">
          {t(I18nKey.ONBOARDING$HELLO_LAUNCHING)}
        </p>
      )}
      {create.isError && (
        <ErrorAlert>
          {t(I18nKey.ERROR$GENERIC)}{" "}
          <button type="button" className="cursor-pointer underline" onClick={() => void launch()}>
            {t(I18nKey.LAUNCH$TRY_AGAIN)}
          </button>
        </ErrorAlert>
      )}
      <div className="text-muted flex items-center gap-3 text-sm">
        <span className="bg-border h-px flex-1" />
        {t(I18nKey.LANDING$OR)}
        <span className="bg-border h-px flex-1" />
      </div>
      <div
        data-testid="onboarding-recommended-automations"
        className="flex h-[max(14rem,min(90dvh,100dvh-5.5rem)-22rem)] min-w-0 flex-col"
      >
        <RecommendedAutomations scrollableGrid onLaunched={onLaunched} />
      </div>
    </OnboardingStep>
  );
}
