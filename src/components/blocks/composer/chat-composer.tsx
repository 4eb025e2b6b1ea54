/*
 * Joins the message box, its menus, the attachments and the action row into one composer. The text
 * lives in the textarea, and React state only knows whether there is any. Typing goes through
 * handleInput, which refreshes that state, the draft and the menus. Enter is offered to the menus
 * first and then leads to sendWhole, which was given submit; submit saves the draft, empties the
 * box and hands the text to onSubmit. Setting the value directly fires no input event, so submit
 * and the typed-ahead callback call noticeText themselves.
 */
import {
  type InputEvent,
  type KeyboardEvent,
  useCallback,
  useEffect,
  useRef,
  useState,
} from "react";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { cn } from "#/utils/cn.ts";
import { isMobileDevice } from "#/utils/browser/device.ts";
import type { ComposerMenusHandle } from "./composer-menus.tsx";
import { AttachmentPreviewList } from "./attachment-preview-list.tsx";
import { ChatInputField } from "./chat-input-field.tsx";
import { ComposerActionRow } from "./composer-action-row.tsx";
import { FileDropOverlay } from "./file-drop-overlay.tsx";
import { ComposerMenus } from "./later-parts.ts";
import { findBegunCommand } from "./slash/slash-command.ts";
import { insertAtCaret, isBlank, placeText, replaceText } from "./text-box.ts";
import { useComposerAutoResize } from "./use-composer-auto-resize.ts";
import { type TakeFiles, useComposerFileDrop } from "./use-composer-file-drop.ts";
import { useComposerInput } from "./use-composer-input.ts";
import { useTypedAhead } from "./use-typed-ahead.ts";
import { useWholeMessage } from "./use-whole-message.ts";

export type ChatComposerProps = {
  /** Nothing can be sent; text can still be written. */
  disabled?: boolean;
  /** Nothing can be written either. */
  isNewConversationPending?: boolean;
  showButton?: boolean;
  placeholder?: string;
  persistDraft?: boolean;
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
  const inputRef = useRef<HTMLTextAreaElement>(null);
  const menusRef = useRef<ComposerMenusHandle>(null);
  /** The menus are for what the user writes. What the page has put there is sent by one Enter. */
  const isTypedRef = useRef(false);
  // A yes or no rather than the text: going from "a" to "ab" leaves it true. Together with
  // hasAttachments it decides whether the send button can be used.
  const [hasText, setHasText] = useState(false);
  const { hasAttachments, sendWhole, keepWriting } = useWholeMessage(submit);
  const isPlanning = useConversationStore((store) => store.conversationMode === "plan");

  const { followText, ...resize } = useComposerAutoResize(inputRef);
  // To be called after the value has changed, since it reads the box as it is now. It stays the
  // same function for as long as followText does.
  const noticeText = useCallback(() => {
    setHasText(!isBlank(inputRef.current));
    followText();
  }, [followText]);
  const { saveDraft } = useComposerInput(inputRef, {
    persistDraft,
    onPlaced() {
      // Text that was placed is not typed text. Menus that are there are closed, and menus that
      // mount later find false here and do not open for it.
      isTypedRef.current = false;
      menusRef.current?.close();
      noticeText();
    },
  });
  const fileDrop = useComposerFileDrop(onFilesPaste, disabled);
  // The value has to be written before the draft is saved and the menus look at it. With "fix" in
  // the box and " it" typed ahead, placeText is given "fix it".
  useTypedAhead(!isNewConversationPending, (text) => {
    if (!inputRef.current) return;
    isTypedRef.current = true;
    placeText(inputRef.current, inputRef.current.value + text);
    noticeText();
    saveDraft();
    menusRef.current?.update();
  });

  // Only the clean-up does anything. The store outlives this component, so without it the
  // attachments would still be there for the next composer.
  useEffect(() => () => useConversationStore.getState().clearAllFiles(), []);

  function submit(): void {
    const input = inputRef.current;
    // Attachments alone make a message, so the text may be blank when there are some.
    if (!input || (isBlank(input) && !hasAttachments)) return;
    // Kept until the agent has the message.
    saveDraft({ isUrgent: true });
    // Read before the box is emptied, and passed on as written, blanks at either end included.
    const text = input.value;
    // No input event follows from this, so noticeText must come after it, or the send button would
    // still count the text that has gone.
    input.value = "";
    noticeText();
    resize.forgetHeight();
    onSubmit?.(text);
  }

  function handleInput({
    currentTarget: input,
    nativeEvent,
  }: InputEvent<HTMLTextAreaElement>): void {
    const isUndo = nativeEvent.inputType === "historyUndo";
    // A lone space is deleted at once. The delete fires an input event of its own, which comes
    // back here with an empty value and so skips this branch. After an undo the blanks stay, as
    // deleting them would be a new edit on top of it, and a composition must not be disturbed
    // while it runs.
    if (input.value && isBlank(input) && !isUndo && !nativeEvent.isComposing) {
      // Shows the placeholder again. Through the editor, or the text before could not be brought back.
      input.select();
      document.execCommand("delete");
    }
    isTypedRef.current = true;
    keepWriting();
    noticeText();
    saveDraft();
    menusRef.current?.update();
  }

  function handleKeyDown(event: KeyboardEvent): void {
    // Safari ends the composition before it reports the key that did so, but keeps the code 229.
    const isComposing = event.nativeEvent.isComposing || event.keyCode === 229;
    // The Enter that confirms a composed word must neither choose a row nor send the message.
    if (isComposing) return;
    // A key that a menu takes ends here, so one Enter cannot both choose a row and send.
    if (menusRef.current?.handleKeyDown(event)) {
      event.preventDefault();
      return;
    }
    if (event.key !== "Enter") return;
    // Nothing to send. The browser's own line break is prevented, but the event still bubbles, so
    // listeners further up can act on it.
    if (isBlank(inputRef.current) && !hasAttachments) {
      event.preventDefault();
      // With Control or Command it answers the agent, or lets it carry out its plan.
      if (!event.ctrlKey && !event.metaKey) resize.addLine();
      return;
    }
    // The default is not prevented here, so Enter breaks the line when sending is disabled, with
    // Shift, and on a mobile device.
    if (disabled || event.shiftKey || isMobileDevice()) return;
    event.preventDefault();
    const input = inputRef.current;
    // For the time in which the menus have no handle yet and cannot complete a command. If one is
    // found it is put into the box, and this Enter sends nothing; it takes another to send.
    const command = input && !menusRef.current && findBegunCommand(input.value);
    if (command) replaceText(input, command);
    else sendWhole();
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
        {...resize.grip}
        className="absolute inset-x-4 -top-1.5 z-10 h-3 touch-none"
      />
      <div
        {...fileDrop.dropTarget}
        data-testid="composer"
        data-serves-field=""
        className={cn(
          "bg-surface-raised border-border focus-within:border-muted relative flex flex-col gap-2 rounded-2xl border px-4 pt-3.5 pb-2.5 transition-colors",
          isPlanning && "border-info focus-within:border-info",
        )}
      >
        <ComposerMenus inputRef={inputRef} isTypedRef={isTypedRef} handleRef={menusRef} />
        {fileDrop.isDragOver && <FileDropOverlay />}
        <AttachmentPreviewList />
        <ChatInputField
          inputRef={inputRef}
          disabled={isNewConversationPending}
          placeholder={placeholder}
          style={resize.heightStyle}
          onInput={handleInput}
          onKeyDown={handleKeyDown}
          onFocus={onFocus}
          onBlur={() => {
            menusRef.current?.close();
            // Blanks that handleInput let stand, after an undo or during a composition, would keep
            // the placeholder hidden.
            if (inputRef.current && isBlank(inputRef.current)) inputRef.current.value = "";
            onBlur?.();
          }}
        />
        <ComposerActionRow
          disabled={disabled}
          canSubmit={hasText || hasAttachments}
          onAddFileClick={fileDrop.chooseFiles}
          showButton={showButton}
          buttonClassName={buttonClassName}
          handleSubmit={sendWhole}
          onDictationTranscript={(text) =>
            inputRef.current && insertAtCaret(inputRef.current, text)
          }
          isDictationDisabled={isNewConversationPending}
        />
      </div>
    </div>
  );
}
