/*
 * Asks the user for a feedback message and an optional email address, and sends both. One status
 * leads through the form: from idle to sending, then to sent, which replaces the form with a
 * thank-you text, or to error, which leaves the form filled in for another try. The parent decides
 * whether the dialog is open, while the fields live here and outlast closing.
 */
import { Info } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { OptionalTag } from "#/components/shared/inputs/optional-tag.tsx";
import { BaseModalTitle } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { submitFeedback } from "#/services/telemetry/feedback.ts";
import {
  formControlFieldClassName,
  formControlMultilineFieldClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

/** Says who gets the feedback. */
function ConsentInfo() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  const consent = t(I18nKey.FEEDBACK$CONSENT);
  // Pointer, focus and click all open the tooltip, so that it can be reached by mouse, keyboard
  // and touch alike.
  const show = () => setIsOpen(true);
  const hide = () => setIsOpen(false);
  return (
    <StyledTooltip content={consent} placement="bottom" isOpen={isOpen} tooltipClassName="max-w-72">
      <button
        type="button"
        aria-label={consent}
        onClick={show}
        onFocus={show}
        onBlur={hide}
        onPointerEnter={show}
        onPointerLeave={hide}
        className="text-muted hover:text-contrast cursor-pointer align-middle"
      >
        <Info size={16} aria-hidden />
      </button>
    </StyledTooltip>
  );
}

/**
 * Only "sending" locks the dialog; from "error" the user can send again.
 */
type Status = "idle" | "sending" | "sent" | "error";

/** Keeps what the user has written while it is closed. */
export function FeedbackDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [message, setMessage] = useState("");
  const [email, setEmail] = useState("");
  // Starts as true because the address is optional: an empty email field counts as valid for the
  // browser.
  const [isEmailValid, setIsEmailValid] = useState(true);
  const [status, setStatus] = useState<Status>("idle");
  const isSending = status === "sending";

  function close(): void {
    // While a message is on its way the dialog stays open, so that its outcome is seen.
    if (isSending) return;
    // After a success the next opening begins with an empty form. An error is kept, as is the text
    // that could not be sent.
    if (status === "sent") setStatus("idle");
    onClose();
  }

  async function send(event: FormEvent): Promise<void> {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The field's required attribute lets a message of blanks pass, as it only asks for some
    // character. The trim catches that, and the status check stops a second sending.
    if (isSending || !message.trim()) return;
    setStatus("sending");
    try {
      await submitFeedback(message.trim(), email);
      // The fields are emptied only once the sending has succeeded. If it throws, these lines are
      // skipped and the user loses nothing.
      setMessage("");
      setEmail("");
      setStatus("sent");
    } catch {
      // Whatever the reason of the failure, the user sees the same general message above the send
      // button.
      setStatus("error");
    }
  }

  // Returns nothing but stays mounted, so the state above survives. Rendering the dialog only when
  // open in the parent would drop the draft on each closing.
  if (!isOpen) return null;
  const title = t(I18nKey.FEEDBACK$TITLE);
  return (
    <ModalBackdrop aria-label={title} onClose={close}>
      <ModalBody width="md" className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch")}>
        <div className="flex items-center gap-2">
          <BaseModalTitle title={title} />
          <ConsentInfo />
        </div>
        {status === "sent" ? (
          <p role="status" className="text-sm">
            {t(I18nKey.FEEDBACK$SUCCESS)}
          </p>
        ) : (
          <form onSubmit={(event) => void send(event)} className="flex flex-col gap-4">
            <label className="flex flex-col gap-2.5 text-sm">
              <span>
                {t(I18nKey.FEEDBACK$QUESTION)}{" "}
                <span aria-hidden className="text-danger">
                  *
                </span>
              </span>
              <textarea
                // Not the information beside the title.
                autoFocus
                required
                rows={5}
                value={message}
                onChange={({ target }) => setMessage(target.value)}
                className={formControlMultilineFieldClassName}
              />
            </label>
            <label className="flex flex-col gap-2.5 text-sm">
              <span className="flex items-center gap-2">
                {t(I18nKey.FEEDBACK$EMAIL)}
                <OptionalTag />
              </span>
              <input
                type="email"
                autoComplete="email"
                maxLength={254}
                value={email}
                onChange={({ target }) => {
                  setEmail(target.value);
                  // Takes the browser's own verdict on the new value: "ann@" makes it false and
                  // disables the send button, while clearing the field makes it true again.
                  setIsEmailValid(target.validity.valid);
                }}
                className={formControlFieldClassName}
              />
            </label>
            <p className="text-muted text-xs">{t(I18nKey.FEEDBACK$PRIVACY)}</p>
            <p className="text-muted text-xs">{t(I18nKey.FEEDBACK$SUBMIT_HINT)}</p>
            {status === "error" && <ErrorAlert>{t(I18nKey.FEEDBACK$ERROR)}</ErrorAlert>}
            <BrandButton
              type="submit"
              variant="primary"
              isDisabled={isSending || !isEmailValid || !message.trim()}
            >
              {t(I18nKey.FEEDBACK$SEND)}
            </BrandButton>
          </form>
        )}
        <ModalCloseButton onClose={close} disabled={isSending} />
      </ModalBody>
    </ModalBackdrop>
  );
}
