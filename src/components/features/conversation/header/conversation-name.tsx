/*
 * Shows the conversation's title with its project badge and menu button, or in their place a field
 * to edit the title. Double-clicking the title and the menu's rename entry both set the same
 * editing flag, and the field's end clears it. The menu is loaded on demand and gets its open
 * state from here. The header keys this component by conversation id, so another conversation
 * starts with no field and no menu open.
 */
import { useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { ConversationTitleField } from "#/components/blocks/conversations/conversation-title-field.tsx";
import { ConversationTitleText } from "#/components/blocks/conversations/conversation-title-text.tsx";
import { EllipsisButton } from "#/components/shared/buttons/ellipsis-button.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationTitleResolver } from "#/hooks/conversations/use-conversation-title-resolver.ts";
import { useUpdateConversationTitle } from "#/hooks/conversations/use-update-conversation-title.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useHasBeen } from "#/hooks/page/use-has-been.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ConversationProjectBadge } from "./conversation-project-badge.tsx";
import type { TranscriptExport } from "./transcript-export.ts";

/**
 * Imported only when it is asked for; `loadMenu` asks early, when the pointer reaches the button
 * or focus lands on it.
 */
const ConversationNameMenu = createLaterComponent(
  async () => (await import("./conversation-name-menu.tsx")).ConversationNameMenu,
);
/**
 * A failure of this early load is swallowed, as nobody has asked for the menu yet and the
 * rejection would otherwise go unhandled.
 */
const loadMenu = () => void ConversationNameMenu.load().catch(() => {});

/** The title, which can be changed in its place, and the menu of the conversation. */
export function ConversationName({ transcriptExport }: { transcriptExport?: TranscriptExport }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useConversationId();
  const { data: record } = useConversationRecord();
  const { title, pending } = useConversationTitleResolver()(conversationId, record?.title);
  const { mutate: rename } = useUpdateConversationTitle();
  const [isEditing, setIsEditing] = useState(false);
  // A browser reports `detail` 0 for a click made with the keyboard and 1 for a first mouse click.
  // So Enter on the closed button gives "by-key", a mouse click gives "by-pointer", and either one
  // gives null while the menu is open.
  const [opened, setOpened] = useState<"by-key" | "by-pointer" | null>(null);
  // The menu component hangs on this and not on `opened`, so that it can be given null and still
  // keep its dialog on the page.
  const hasBeenOpen = useHasBeen(opened !== null);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const buttonId = useId();

  // Must stay below the hooks, which have to run in the same order in each render. The button is
  // gone while the field is shown, so its ref is null until the title is back.
  if (record && isEditing) {
    return (
      <ConversationTitleField
        title={title}
        className="h-7 w-72 max-w-full min-w-0"
        onChangeTitle={(newTitle) => rename({ conversationId, newTitle })}
        onEnd={() => setIsEditing(false)}
        // The button comes back once this event is over.
        onLeaveByKey={() => queueMicrotask(() => buttonRef.current?.focus())}
      />
    );
  }
  // Until the record has come, the title cannot be edited and an empty span holds the button's
  // place.
  return (
    <>
      <ConversationProjectBadge tags={record?.tags} />
      <h1
        dir="auto"
        title={title}
        onDoubleClick={record ? () => setIsEditing(true) : undefined}
        className="min-w-0 truncate text-sm font-medium"
      >
        <ConversationTitleText title={title} pending={pending} />
      </h1>
      {record ? (
        <EllipsisButton
          ref={buttonRef}
          id={buttonId}
          testId="conversation-menu-button"
          ariaLabel={t(I18nKey.COMMON$MORE_OPTIONS)}
          title={t(I18nKey.COMMON$MORE_OPTIONS)}
          aria-haspopup="menu"
          aria-expanded={opened !== null}
          onPointerEnter={loadMenu}
          onFocus={loadMenu}
          onClick={({ detail }) =>
            setOpened(opened ? null : detail === 0 ? "by-key" : "by-pointer")
          }
          className="shrink-0"
        />
      ) : (
        <span className="w-6 shrink-0" />
      )}
      {hasBeenOpen && (
        <ConversationNameMenu
          button={{ buttonRef, buttonId }}
          opened={opened}
          onClose={() => setOpened(null)}
          onRename={() => setIsEditing(true)}
          transcriptExport={transcriptExport}
        />
      )}
    </>
  );
}
