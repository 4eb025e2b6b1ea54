/*
 * Renders the textarea of the composer with its label, and takes pasted files out of the browser's
 * hands. No value is passed to the element, so its text is read and written through inputRef by
 * the code that holds the ref. The handlers that are not named here go straight on to the element.
 */
import type { ClipboardEvent, CSSProperties, InputEvent, KeyboardEvent, RefObject } from "react";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { getFilesFromDataTransfer } from "#/utils/conversations/attachments.ts";
import { cn } from "#/utils/cn.ts";
import { focusAtEnd, MESSAGE_BOX_NAME } from "./text-box.ts";
import { announcePastedFiles } from "./use-composer-file-drop.ts";

/** Text is left to the browser, which inserts it at once however long it is, and can undo it. */
function handlePaste(event: ClipboardEvent): void {
  const files = getFilesFromDataTransfer(event.clipboardData);
  if (files.length === 0) return;
  // Once the clipboard holds a file the whole paste is treated as files, and text that came along
  // with it is not inserted.
  event.preventDefault();
  announcePastedFiles(files);
}

export function ChatInputField({
  inputRef,
  disabled,
  placeholder,
  style,
  ...handlers
}: {
  inputRef: RefObject<HTMLTextAreaElement | null>;
  disabled: boolean;
  placeholder?: string;
  style: CSSProperties;
  onInput: (event: InputEvent<HTMLTextAreaElement>) => void;
  onKeyDown: (event: KeyboardEvent) => void;
  onFocus?: () => void;
  onBlur: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isPlanning = useConversationStore((store) => store.conversationMode === "plan");
  // While planning, the host's placeholder gives way to the planning text. Otherwise only a
  // missing placeholder gets the default: an empty string is kept, and then leaves the box without
  // a spoken label too.
  const label = isPlanning
    ? t(I18nKey.COMMON$LET_S_WORK_ON_A_PLAN)
    : (placeholder ?? t(I18nKey.SUGGESTIONS$WHAT_TO_BUILD));

  // Runs on mount and again when disabled changes. A disabled textarea cannot take the focus, so a
  // box that starts out disabled gets it once it is enabled.
  useEffect(() => {
    if (!disabled && inputRef.current) focusAtEnd(inputRef.current);
  }, [disabled, inputRef]);

  return (
    <textarea
      {...handlers}
      ref={inputRef}
      name={MESSAGE_BOX_NAME}
      rows={1}
      disabled={disabled}
      placeholder={label}
      aria-label={label}
      // The draft is ours to restore.
      autoComplete="off"
      data-testid="chat-input"
      onPaste={handlePaste}
      style={style}
      className={cn(
        "placeholder:text-muted field-sizing-content w-full resize-none overflow-y-auto bg-transparent text-base leading-5 wrap-break-word outline-none [unicode-bidi:plaintext] placeholder:[unicode-bidi:plaintext]",
        "disabled:cursor-not-allowed disabled:opacity-60",
      )}
    />
  );
}
