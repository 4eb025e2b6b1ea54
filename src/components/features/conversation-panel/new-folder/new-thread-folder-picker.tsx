/*
 * Shows the button in the list's header and, while it is open, the menu that fits the backend:
 * folders for a local one, repositories for any other kind. The picker owns the open state and the
 * button's ref; the menu gets the ref and the position, and reports back when it wants to close.
 */
import { FolderPlus } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { usePopoverPosition } from "#/hooks/page/use-popover-position.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ListHeaderButton } from "../list-header-button.tsx";
import type { BackendKind } from "../types.ts";

/**
 * Both menus are loaded by a dynamic import, apart from the sidebar's own code. They are made
 * here, outside the component, because a component created during rendering would be a new type
 * each time and lose its state.
 */
const NewConversationLocalMenu = createLaterComponent(
  async () => (await import("./new-conversation-local-menu.tsx")).NewConversationLocalMenu,
);
const NewConversationCloudMenu = createLaterComponent(
  async () => (await import("./new-conversation-cloud-menu.tsx")).NewConversationCloudMenu,
);

/** The button that starts a conversation in a folder, or on a cloud in a repository. */
export function NewThreadFolderPicker({ backendKind }: { backendKind: BackendKind }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const toggleRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // While a conversation is being created, the button can't be used to open a menu.
  const isCreating = useIsCreatingConversation();
  // The sidebar, which it is wider than, would cut it off.
  const position = usePopoverPosition(toggleRef, { open: isOpen, enabled: true });
  const NewConversationMenu =
    backendKind === "local" ? NewConversationLocalMenu : NewConversationCloudMenu;
  // The position decides whether the menu is rendered, not isOpen itself, so it isn't mounted
  // before it has a place.
  return (
    <>
      <ListHeaderButton
        ref={toggleRef}
        disabled={isCreating}
        label={t(I18nKey.CONVERSATION_PANEL$NEW_THREAD_FOLDER_ARIA)}
        icon={FolderPlus}
        isMenuOpen={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      />
      {position && (
        <NewConversationMenu
          toggleRef={toggleRef}
          position={position}
          onClose={() => setIsOpen(false)}
        />
      )}
    </>
  );
}
