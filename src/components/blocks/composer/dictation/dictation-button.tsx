/*
 * Shows the button that starts and stops dictation and passes the recognised text to the caller
 * through `onTranscript`. The status from `useDictation` decides the icon, the label and the ARIA
 * states, so nothing is stored here. A failure ends up as a toast, with a text of its own for a
 * microphone that was denied.
 */
import { LoaderCircle, Mic, Square } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { cn } from "#/utils/cn.ts";
import { isMicrophoneDenied } from "./capture.ts";
import { useDictation } from "./use-dictation.ts";

/** Turns what the user says into text. */
export function DictationButton({
  onTranscript,
  disabled = false,
}: {
  onTranscript: (text: string) => void;
  disabled?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { status, isSupported, toggle } = useDictation({
    onTranscript,
    onError: (error) =>
      displayErrorToast(
        t(
          isMicrophoneDenied(error)
            ? I18nKey.CHAT_INTERFACE$DICTATION_MICROPHONE_DENIED
            : I18nKey.CHAT_INTERFACE$DICTATION_FAILED,
        ),
      ),
  });
  // Has to stay below the hooks: React needs them called in the same order on each render.
  if (!isSupported) return null;
  const isRecording = status === "recording";
  // Covers the wait for the microphone as well as the wait for the text. Both block the button,
  // while a running recording leaves it enabled even when `disabled` is set, as the user could not
  // stop it otherwise.
  const isBusy = status === "starting" || status === "transcribing";
  const label = t(
    isRecording ? I18nKey.CHAT_INTERFACE$STOP_DICTATION : I18nKey.CHAT_INTERFACE$START_DICTATION,
  );
  return (
    <StyledTooltip content={label} placement="top">
      <button
        type="button"
        data-testid="dictation-button"
        aria-label={label}
        aria-pressed={isRecording}
        aria-busy={isBusy}
        disabled={!isRecording && (disabled || isBusy)}
        onClick={() => void toggle()}
        // The words go where the caret is.
        onMouseDown={(event) => event.preventDefault()}
        className="text-muted hover:bg-interactive-hover hover:text-foreground flex size-8 shrink-0 cursor-pointer items-center justify-center rounded-full disabled:cursor-not-allowed disabled:opacity-50"
      >
        {isBusy && (
          <LoaderCircle aria-hidden size={18} className="animate-spin motion-reduce:animate-none" />
        )}
        {isRecording && <Square aria-hidden size={14} className="text-danger fill-current" />}
        {status === "idle" && (
          <Mic aria-hidden size={18} className={cn(disabled && "opacity-50")} />
        )}
      </button>
    </StyledTooltip>
  );
}
