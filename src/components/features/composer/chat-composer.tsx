/*
 * Draws the box for writing to an agent, with its file input, resize grip, attachment previews and
 * action row, and decides when the content may be sent. The text lives in the editable element
 * itself; React state knows only whether there is any, in hasText, so updateHasText has to run
 * after a change of that element. Enter and the action row's button both lead to submit, which
 * empties the box and then hands the text to onSubmit. Attachments are kept in the conversation
 * store and count as content too.
 */
import { type KeyboardEvent, useCallback, useEffect, useState } from "react";
import { useConversationStore } from "#/stores/conversation-store.ts";
import {
  clearContentEditable,
  clearEmptyContentEditable,
  getContentEditableText,
  isContentEditableEmpty,
  scrollCaretIntoView,
} from "#/utils/content-editable.ts";
import { cn, isMobileDevice } from "#/utils/utils.ts";
import { AttachmentPreviewList } from "./attachment-preview-list.tsx";
import { ChatInputField } from "./chat-input-field.tsx";
import { ComposerActionRow } from "./composer-action-row.tsx";
import { FileDropOverlay } from "./file-drop-overlay.tsx";
import { useComposerAutoResize } from "./use-composer-auto-resize.ts";
import { type TakeFiles, useComposerFileDrop } from "./use-composer-file-drop.ts";
import { useComposerInput } from "./use-composer-input.ts";

export type ChatComposerProps = {
  /** Nothing can be sent; text can still be written. */
  disabled?: boolean;
  /** Nothing can be written either. */
  isNewConversationPending?: boolean;
  showButton?: boolean;
  placeholder?: string;
  /**
   * When false, no draft is restored or saved.
   */
  persistDraft?: boolean;
  /**
   * Called after the box was emptied. Gets the text alone; the attachments are still in the
   * conversation store at that moment.
   */
  onSubmit?: (text: string) => void;
  onFocus?: () => void;
  onBlur?: () => void;
  onFilesPaste?: TakeFiles;
  className?: string;
  buttonClassName?: string;
};

/** The box in which the user writes to an agent. Attachments stay until the host clears them. */
export function ChatComposer({
  disabled = false,
  isNewConversationPending = false,
  showButton = true,
  placeholder,
  persistDraft = true,
  onSubmit,
  onFocus,
  onBlur,
  onFilesPaste,
  className,
  buttonClassName,
}: ChatComposerProps) {
  const [hasText, setHasText] = useState(false);
  const hasAttachments = useConversationStore(
    ({ images, files }) => images.length + files.length > 0,
  );
  const isPlanning = useConversationStore((store) => store.conversationMode === "plan");

  const { inputRef, saveDraft } = useComposerInput({
    persistDraft,
    // Wrapped in a function because updateHasText is declared further down. It is looked up only
    // when a text is placed, which happens in an effect, after both exist.
    onPlaced: () => updateHasText(),
  });
  const updateHasText = useCallback(
    () => setHasText(!isContentEditableEmpty(inputRef.current)),
    [inputRef],
  );
  const resize = useComposerAutoResize(inputRef);
  const fileDrop = useComposerFileDrop(onFilesPaste, disabled);

  useEffect(() => {
    // The draft was restored before this.
    updateHasText();
    // The callback keeps its identity, so this runs when the composer goes away and not between
    // draws. Attachments don't outlive the box they were added to.
    return () => useConversationStore.getState().clearAllFiles();
  }, [updateHasText]);

  function submit(): void {
    const input = inputRef.current;
    const { images, files } = useConversationStore.getState();
    // Attachments alone are enough: an empty box with one image gets past this line, an empty box
    // with none doesn't.
    if (!input || (isContentEditableEmpty(input) && images.length + files.length === 0)) return;
    // Must come before the box is emptied, as the text is read from the element.
    const text = getContentEditableText(input);
    clearContentEditable(input);
    fileDrop.forgetChosenFiles();
    resize.resetManualResize();
    setHasText(false);
    onSubmit?.(text);
  }

  function handleKeyDown(event: KeyboardEvent): void {
    // While an input method is composing, Enter confirms its suggestion and must not send.
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // In a box without text, Enter makes the box higher, from 20 to 40 pixels at first and up to
    // 400. That also goes for a box with attachments but no text.
    if (isContentEditableEmpty(inputRef.current)) {
      event.preventDefault();
      resize.increaseHeightForEmptyContent();
      return;
    }
    // Returning without preventDefault leaves the key to the browser, which inserts a line break.
    if (event.shiftKey || disabled || isMobileDevice()) return;
    event.preventDefault();
    submit();
  }

  return (
    <div className={cn("relative w-full", className)}>
      <input
        ref={fileDrop.fileInputRef}
        type="file"
        multiple
        hidden
        data-testid="upload-files"
        onChange={fileDrop.handleFileInputChange}
      />
      <div
        id="resize-grip"
        aria-hidden
        onPointerDown={resize.handleGripPointerDown}
        className="absolute inset-x-4 -top-1.5 z-10 h-3 cursor-ns-resize touch-none"
      />
      <div
        {...fileDrop.dropTarget}
        data-testid="composer"
        className={cn(
          "bg-surface-raised border-border focus-within:border-border-input relative flex flex-col gap-2 rounded-2xl border px-4 pt-3.5 pb-2.5 transition-colors",
          isPlanning && "border-info focus-within:border-info",
        )}
      >
        {fileDrop.isDragOver && <FileDropOverlay />}
        <AttachmentPreviewList />
        <ChatInputField
          inputRef={inputRef}
          disabled={isNewConversationPending}
          placeholder={placeholder}
          style={resize.heightStyle}
          onInput={() => {
            // The placeholder is styled with `empty:`, so it comes back only when the element has
            // no child nodes left, not even a stray line break.
            clearEmptyContentEditable(inputRef.current);
            scrollCaretIntoView(inputRef.current);
            saveDraft();
            updateHasText();
          }}
          onKeyDown={handleKeyDown}
          onFocus={onFocus}
          onBlur={() => {
            clearEmptyContentEditable(inputRef.current);
            updateHasText();
            onBlur?.();
          }}
        />
        <ComposerActionRow
          disabled={disabled}
          canSubmit={hasText || hasAttachments}
          onAddFileClick={fileDrop.chooseFiles}
          showButton={showButton}
          buttonClassName={buttonClassName}
          handleSubmit={submit}
        />
      </div>
    </div>
  );
}
