import { type KeyboardEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { isUnusedEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

type ConversationTitleFieldProps = {
  title: string;
  className?: string;
  onChangeTitle?: (title: string) => void;
  /** Also when nothing has changed. */
  onEnd: () => void;
  /** After a key has ended the editing, the focus needs a new place. */
  onLeaveByKey: () => void;
};

/** Lies over the title of a conversation's card while the user changes it. */
export function ConversationTitleField({
  title,
  className,
  onChangeTitle,
  onEnd,
  onLeaveByKey,
}: ConversationTitleFieldProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A text field drops line breaks, which must not count as the user's change.
  // Nor must a title that someone else has given it since.
  const [line] = useState(() => title.replace(/\s+/g, " ").trim());

  function save(text: string) {
    if (text && text !== line) onChangeTitle?.(text);
    onEnd();
  }

  function handleKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    if (isUnusedEscape(event.nativeEvent)) event.currentTarget.value = line;
    else if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // Whatever gets the focus would take the key for its own.
    event.preventDefault();
    event.currentTarget.blur();
    onLeaveByKey();
  }

  return (
    <input
      type="text"
      dir="auto"
      // The user has just asked for it.
      autoFocus
      defaultValue={line}
      aria-label={t(I18nKey.BUTTON$RENAME)}
      onFocus={(event) => event.currentTarget.select()}
      onKeyDown={handleKeyDown}
      onBlur={(event) => save(event.currentTarget.value.trim())}
      className={cn(
        "bg-tavrel-base text-contrast outline-focus rounded-sm px-1 text-sm outline-1",
        className,
      )}
    />
  );
}
