/*
 * Draws the editable element of the composer and handles what is pasted into it. React renders no
 * children here: the text is written and read through inputRef by the composer and its hooks.
 * Pasted files leave as a document event, which useComposerFileDrop receives, while pasted text
 * goes in at the caret.
 */
import type { ClipboardEvent, CSSProperties, KeyboardEvent, RefObject } from "react";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { getFilesFromDataTransfer } from "#/utils/attachments.ts";
import { placeCaretAtEnd } from "#/utils/content-editable.ts";
import { cn } from "#/utils/utils.ts";
import { announcePastedFiles } from "./use-composer-file-drop.ts";

function handlePaste(event: ClipboardEvent): void {
  // Cancels the browser's own paste in every case, so content that is neither a file nor plain
  // text adds nothing.
  event.preventDefault();
  const files = getFilesFromDataTransfer(event.clipboardData);
  // Files win: when the clipboard holds both, the text is not inserted.
  if (files.length > 0) {
    announcePastedFiles(files);
    return;
  }
  // The only way that keeps the browser's undo. It drops the text's formatting.
  const text = event.clipboardData.getData("text/plain");
  // This fires an input event as typing does, so onInput runs after a paste too.
  if (text) document.execCommand("insertText", false, text);
}

export function ChatInputField({
  inputRef,
  disabled,
  placeholder,
  style,
  ...handlers
}: {
  inputRef: RefObject<HTMLDivElement | null>;
  disabled: boolean;
  placeholder?: string;
  style: CSSProperties;
  onInput: () => void;
  onKeyDown: (event: KeyboardEvent) => void;
  onFocus?: () => void;
  onBlur: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isPlanning = useConversationStore((store) => store.conversationMode === "plan");
  // In plan mode the host's placeholder is ignored. The label is both the accessible name and the
  // visible placeholder.
  const label = isPlanning
    ? t(I18nKey.COMMON$LET_S_WORK_ON_A_PLAN)
    : (placeholder ?? t(I18nKey.SUGGESTIONS$WHAT_TO_BUILD));

  useEffect(() => {
    // Runs on mounting and whenever the field becomes writable again.
    if (!disabled && inputRef.current) placeCaretAtEnd(inputRef.current);
  }, [disabled, inputRef]);

  return (
    <div
      {...handlers}
      ref={inputRef}
      role="textbox"
      aria-multiline
      aria-label={label}
      aria-disabled={disabled}
      tabIndex={disabled ? -1 : 0}
      contentEditable={!disabled}
      suppressContentEditableWarning
      data-testid="chat-input"
      data-placeholder={label}
      onPaste={handlePaste}
      style={style}
      className={cn(
        "w-full overflow-y-auto text-base leading-5 wrap-break-word whitespace-pre-wrap outline-none",
        "empty:before:text-muted empty:before:pointer-events-none empty:before:content-[attr(data-placeholder)]",
        disabled && "cursor-not-allowed opacity-60",
      )}
    />
  );
}
