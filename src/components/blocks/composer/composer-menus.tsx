/*
 * Runs the command menu and the conversation menu on the same textarea and draws at most one of
 * them. The composer drives both through the handle: update after the text has changed, close when
 * the box loses the focus or text is placed, and handleKeyDown before it deals with a key itself.
 */
import {
  type KeyboardEvent,
  type Ref,
  type RefObject,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
} from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationMentionMenu } from "./mention/use-conversation-mention-menu.ts";
import { useSlashCommandMenu } from "./slash/use-slash-command-menu.ts";
import { CaretMenuList } from "./caret-menu/caret-menu-list.tsx";

export type ComposerMenusHandle = {
  update: () => void;
  close: () => void;
  /** Tells whether the key was meant for a menu. */
  handleKeyDown: (event: KeyboardEvent) => boolean;
};

type ComposerMenusProps = {
  inputRef: RefObject<HTMLTextAreaElement | null>;
  isTypedRef: RefObject<boolean>;
  handleRef: Ref<ComposerMenusHandle>;
};

/** What the text box offers while the user writes: commands, and links to other conversations. */
export function ComposerMenus({ inputRef, isTypedRef, handleRef }: ComposerMenusProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const slash = useSlashCommandMenu(inputRef);
  const mention = useConversationMentionMenu(inputRef);
  const menus = [slash, mention];
  // Without a dependency list the handle is made anew after each render, so its methods work with
  // the current menus and not with an old word or selection.
  useImperativeHandle(handleRef, () => ({
    update: () => menus.forEach((menu) => menu.update()),
    close: () => menus.forEach((menu) => menu.close()),
    // Stops at the first menu that takes the key, so one key cannot act in both. The commands are
    // asked first, just as they are drawn first.
    handleKeyDown: (event) => menus.some((menu) => menu.handleKeyDown(event)),
  }));
  // Sees the latest menus without being a dependency, so the effect below need not run again
  // whenever they change.
  const update = useEffectEvent(() => menus.forEach((menu) => menu.update()));
  useEffect(() => {
    // The user may have begun to write before this was there.
    if (isTypedRef.current && document.activeElement === inputRef.current) update();
  }, [inputRef, isTypedRef]);

  // If both menus have items, the commands win and the conversations are not drawn.
  if (slash.items.length > 0) {
    return (
      <CaretMenuList
        menu={slash}
        inputRef={inputRef}
        testId="slash-command-menu"
        label={t(I18nKey.CHAT_INTERFACE$COMMANDS)}
        describe={({ command, description }) => ({ title: command, description })}
      />
    );
  }
  if (mention.items.length === 0) return null;
  // A title of nothing but blanks is trimmed to an empty string, and so gets the text for untitled
  // conversations just like a missing one.
  return (
    <CaretMenuList
      menu={mention}
      inputRef={inputRef}
      testId="conversation-mention-menu"
      label={t(I18nKey.CHAT_INTERFACE$CONVERSATIONS)}
      showsLabel
      describe={({ title }) => ({
        title: title?.trim() || t(I18nKey.CHAT_INTERFACE$UNTITLED_CONVERSATION),
      })}
    />
  );
}
