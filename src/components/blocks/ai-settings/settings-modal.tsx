/*
 * Shows a form for the language model and its API key and saves them as a partial change to the
 * settings. A submit leads straight to save, or, inside a conversation, first to a confirmation
 * that calls the same function. The form fields are not mirrored in React state: save reads them
 * from the mounted form when it runs. Success closes the modal, while a failed request leaves it
 * open with a toast.
 */
import { type FormEvent, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Settings } from "#/api/settings/settings.ts";
import { ModelSelector } from "#/components/blocks/llm/model-selector.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { HelpLink } from "#/components/shared/help-link.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import {
  BaseModal,
  BaseModalTitle,
} from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { API_KEY_GUIDE_URL } from "#/constants/product-url.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useSaveSettings } from "#/hooks/settings/use-save-settings.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useFullStop } from "#/i18n/use-full-stop.ts";
import { buildAgentTavrelPath } from "#/utils/browser/base-path.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { cn } from "#/utils/cn.ts";
import { retrieveHttpErrorMessage } from "#/utils/errors/api-error-message.ts";
import { readLlmForm } from "./read-llm-form.ts";

/**
 * Keeps no state of its own. SettingsModal mounts it while isConfirming is true and decides
 * through the two callbacks what happens next.
 */
function EndSessionConfirmation({
  onConfirm,
  onCancel,
}: {
  onConfirm: () => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ModalBackdrop aria-label={t(I18nKey.MODAL$END_SESSION_TITLE)}>
      <BaseModal
        testId="end-session-confirmation"
        title={t(I18nKey.MODAL$END_SESSION_TITLE)}
        description={t(I18nKey.MODAL$END_SESSION_MESSAGE)}
        buttons={[
          {
            text: t(I18nKey.BUTTON$END_SESSION),
            onClick: onConfirm,
            className: "bg-feedback-error text-contrast-foreground",
          },
          {
            text: t(I18nKey.BUTTON$CANCEL),
            onClick: onCancel,
            className: "bg-interactive-hover text-contrast",
          },
        ]}
      />
    </ModalBackdrop>
  );
}

/** Asks for a language model, without which nothing works. So it can't be put off. */
export function SettingsModal({ settings, onClose }: { settings: Settings; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const fullStop = useFullStop();
  // The trailing slash matters: "/conversations/42" counts as being in a conversation,
  // "/conversations" does not.
  const isInConversation = useNavigation().currentPath.startsWith("/conversations/");
  const { mutateAsync: saveSettings, isPending: isSaving } = useSaveSettings();
  const { trackSettingsSaved } = useTracking();
  const [isConfirming, setIsConfirming] = useState(false);
  // Needed because save can also be started from the confirmation, which lies outside the form and
  // has no submit event to take it from.
  const formRef = useRef<HTMLFormElement>(null);
  const keyRef = useRef<HTMLInputElement>(null);
  // The one thing that nobody can choose for the user.
  useEffect(() => keyRef.current?.focus(), []);
  const title = t(I18nKey.AI_SETTINGS$TITLE);

  // Shared by the direct submit and the confirmation. It takes no arguments, so both paths send
  // what the form holds at that moment.
  async function save() {
    // The save button is marked busy but gets no isDisabled, so this check is what drops a second
    // request while the first is pending.
    if (!formRef.current || isSaving) return;
    // Provider "OpenAI" with model "gpt-5" gives { model: "openai/gpt-5" }. A blank key leaves
    // api_key out altogether instead of sending an empty string.
    const llm = readLlmForm(new FormData(formRef.current));
    try {
      // The mutateAsync form is used because its promise rejects on failure, which lets the catch
      // below stop the rest of the function.
      await saveSettings({ agent_settings_diff: { llm } });
    } catch (error) {
      // Returning here skips both onClose and the tracking, so only a successful save is counted.
      return displayErrorToast(retrieveHttpErrorMessage(error));
    }
    onClose();
    // Tracking learns whether this form carried a key, but not the key itself.
    trackSettingsSaved({
      llmModel: llm.model,
      llmApiKeySet: llm.api_key ? "SET" : "UNSET",
      searchApiKeySet: "UNSET",
    });
  }

  function submit(event: FormEvent) {
    // Otherwise the browser would submit the form natively and load the page anew.
    event.preventDefault();
    // Nothing is saved yet in a conversation; the request waits for onConfirm. In the other branch
    // the promise can be dropped because save reports a failed request itself.
    if (isInConversation) setIsConfirming(true);
    else void save();
  }

  return (
    <ModalBackdrop aria-label={title}>
      <ModalBody
        testID="ai-config-modal"
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch gap-4")}
      >
        <BaseModalTitle title={title} />
        <HelpLink
          testId="advanced-settings-link"
          text={`${t(I18nKey.SETTINGS$DESCRIPTION)}${fullStop} ${t(I18nKey.SETTINGS$FOR_OTHER_OPTIONS)} ${t(I18nKey.COMMON$SEE)}`}
          linkText={t(I18nKey.COMMON$ADVANCED_SETTINGS)}
          href={buildAgentTavrelPath("/settings")}
          suffix={fullStop}
        />
        <form
          ref={formRef}
          data-testid="settings-form"
          onSubmit={submit}
          className="flex flex-col gap-4"
        >
          <ModelSelector currentModel={settings.llm_model} />
          <SettingsInput
            ref={keyRef}
            testId="llm-api-key-input"
            name="llm-api-key-input"
            type="password"
            label={t(I18nKey.SETTINGS_FORM$API_KEY)}
            placeholder={settings.llm_api_key_set ? "<hidden>" : ""}
          />
          <HelpLink
            testId="llm-api-key-help-anchor"
            text={t(I18nKey.SETTINGS$DONT_KNOW_API_KEY)}
            linkText={t(I18nKey.SETTINGS$CLICK_FOR_INSTRUCTIONS)}
            href={API_KEY_GUIDE_URL}
          />
          <BrandButton
            testId="save-settings-button"
            type="submit"
            variant="primary"
            aria-busy={isSaving}
            className="w-full"
          >
            {t(I18nKey.BUTTON$SAVE)}
          </BrandButton>
        </form>
      </ModalBody>
      {isConfirming && (
        <EndSessionConfirmation
          onConfirm={() => void save()}
          onCancel={() => setIsConfirming(false)}
        />
      )}
    </ModalBackdrop>
  );
}
