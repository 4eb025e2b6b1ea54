/*
 * Offers the saved folders of a local backend, an item that starts without a folder, and buttons
 * that open the dialogs for adding and managing folders. Starting goes through one function for
 * all rows, and closes the menu on success. A notice that folders can't be used here disables
 * their rows and the add button, but not the start without a folder. A dialog lies over the menu
 * instead of replacing it, and the path it reports as added leads the focus to the new row.
 */
import { type ReactNode, useCallback, useState } from "react";
import { useTranslation } from "react-i18next";
import {
  type WorkspaceDialogName,
  WorkspaceDialogs,
} from "#/components/blocks/workspaces/workspace-dialogs.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { useConversationWorkspace } from "#/hooks/conversations/use-conversation-workspace.ts";
import { useOpenNewConversation } from "#/hooks/launch/use-open-new-conversation.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { useWorkspaceOptions } from "#/hooks/workspaces/use-workspace-options.ts";
import { useWorkspacesUnsupportedMessage } from "#/hooks/workspaces/use-workspaces-unsupported-message.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Workspace } from "#/types/workspace.ts";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { NewConversationList } from "./new-conversation-list.tsx";
import {
  type NewConversationMenuProps,
  NewConversationPopover,
} from "./new-conversation-popover.tsx";
import { NewConversationRow } from "./new-conversation-row.tsx";

const getPath = ({ path }: Workspace) => path;
/**
 * Stands outside the component so that it stays the same function. React calls a ref callback
 * again whenever it gets a new one, so an inline function would pull the focus back to the row on
 * each render.
 */
const focusRow = (row: HTMLElement | null) => row?.focus();

/** Starts a conversation in one of the user's folders, or in none. */
export function NewConversationLocalMenu(props: NewConversationMenuProps) {
  const { onClose } = props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isolated } = useConversationWorkspace();
  // Holds the reason why folders can't be used, and is undefined when they can. It serves as text,
  // as tooltip and as the condition for disabling.
  const notice = useWorkspacesUnsupportedMessage() ?? undefined;
  const { workspaces, parents, isLoading, isError } = useWorkspaceOptions();
  const isCreating = useIsCreatingConversation();
  const openNewConversation = useOpenNewConversation();
  const [dialog, setDialog] = useState<WorkspaceDialogName | null>(null);
  // Set by the dialog once a folder was added. The list is given the same path as the key to keep,
  // since in a long list the row has to exist before it can take the focus.
  const [addedPath, setAddedPath] = useState<string>();

  // Called without a path by the first row, which leaves workingDir undefined and so starts in no
  // folder.
  const startIn = useCallback(
    async (workingDir?: string) => {
      // The result tells whether a conversation came about; if not, the menu stays open for
      // another try.
      const isStarted = await openNewConversation({ workingDir, entryPoint: "sidebar_local_menu" });
      if (isStarted) onClose();
    },
    [openNewConversation, onClose],
  );
  // Kept apart from isCreating: a notice blocks the folders for as long as it stands, while a
  // start under way blocks all rows, the one without a folder included, but only until it ends.
  const isBlocked = notice !== undefined;
  // On a blocked row the title gives the reason instead of the path.
  const renderWorkspace = useCallback(
    ({ name, path }: Workspace) => (
      <NewConversationRow
        ref={path === addedPath ? focusRow : undefined}
        label={name}
        title={notice ?? path}
        disabled={isBlocked || isCreating}
        onSelect={() => void startIn(path)}
      />
    ),
    [addedPath, notice, isBlocked, isCreating, startIn],
  );

  // Made once, as it is shown either bare or inside a tooltip. The tooltip wraps a span around it
  // because a disabled button doesn't reliably pass on the pointer events that the tooltip needs.
  const addButton = (
    <MenuButton disabled={isBlocked} onClick={() => setDialog("add")}>
      {t(I18nKey.HOME$ADD_WORKSPACES)}
    </MenuButton>
  );
  return (
    <>
      <NewConversationPopover {...props} isCovered={dialog !== null}>
        {notice && (
          <p role="status" className="text-muted p-2 text-xs">
            {notice}
          </p>
        )}
        <NewConversationRow
          label={t(
            isolated ? I18nKey.HOME$ISOLATED_WORKSPACE_NEW : I18nKey.HOME$NO_WORKSPACE_OPTION,
          )}
          disabled={isCreating}
          onSelect={() => void startIn()}
        />
        <NewConversationList
          items={workspaces}
          getKey={getPath}
          renderItem={renderWorkspace}
          keptKey={addedPath}
          loadingText={isLoading ? t(I18nKey.HOME$LOADING) : undefined}
        />
        {isError && !notice && (
          <p role="status" className="text-muted p-2 text-xs">
            {t(I18nKey.HOME$WORKSPACE_SCAN_ERROR)}
          </p>
        )}
        <Separator inset="menu" />
        {notice ? (
          <StyledTooltip content={notice}>
            <span>{addButton}</span>
          </StyledTooltip>
        ) : (
          addButton
        )}
        {workspaces.length + parents.length > 0 && (
          <MenuButton onClick={() => setDialog("manage")}>
            {t(I18nKey.HOME$MANAGE_WORKSPACES)}
          </MenuButton>
        )}
      </NewConversationPopover>
      <WorkspaceDialogs name={dialog} onClose={() => setDialog(null)} onAdded={setAddedPath} />
    </>
  );
}

type MenuButtonProps = { disabled?: boolean; onClick: () => void; children: ReactNode };

/**
 * The type, the role and the mouse handler come after the spread props, so a caller can't override
 * them.
 */
function MenuButton(props: MenuButtonProps) {
  return (
    <button
      {...props}
      type="button"
      role="menuitem"
      // The focus stays where it was, and comes back there from the dialog.
      onMouseDown={(event) => event.preventDefault()}
      className={contextMenuItemClassName}
    />
  );
}
