/*
 * Shows a menu of git requests beside its anchor button; picking one puts a prompt, built for the
 * given git provider, into the conversation store and runs no git command itself. The menu keeps
 * no open state: it is open for as long as it is mounted, and asks through onClose to be taken
 * away. Escape and Tab hand the focus back to the anchor first, while the other ways of closing
 * leave the focus where it is.
 */
import { Menu } from "@base-ui/react/menu";
import { GitCommitHorizontal } from "lucide-react";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgBranchPlus } from "#/icons/branch-plus.tsx";
import { SvgPullRequest } from "#/icons/pull-request.tsx";
import { SvgPull } from "#/icons/pull.tsx";
import { SvgPush } from "#/icons/push.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import {
  contextMenuItemClassName,
  dropdownListClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  getCreateBranchPrompt,
  getCreatePullRequestPrompt,
  getGitCommitPrompt,
  getGitPullPrompt,
  getGitPushPrompt,
} from "#/utils/git/git-prompts.ts";

/**
 * Shown in this order. The label also serves as the React key, so two actions can't share one.
 */
const ACTIONS = [
  { label: I18nKey.DIFF_VIEWER$COMMITS, Icon: GitCommitHorizontal, getPrompt: getGitCommitPrompt },
  { label: I18nKey.COMMON$PULL, Icon: SvgPull, getPrompt: getGitPullPrompt },
  { label: I18nKey.COMMON$PUSH, Icon: SvgPush, getPrompt: getGitPushPrompt },
  { label: I18nKey.COMMON$CREATE_PR, Icon: SvgPullRequest, getPrompt: getCreatePullRequestPrompt },
  {
    label: I18nKey.COMMON$CREATE_NEW_BRANCH,
    Icon: SvgBranchPlus,
    getPrompt: getCreateBranchPrompt,
  },
] as const;

type GitActionsMenuProps = {
  /** The button that opens and closes the menu. It gets the focus back. */
  anchorRef: RefObject<HTMLElement | null>;
  /**
   * Has to unmount the menu, which stays open otherwise.
   */
  onClose: () => void;
  gitProvider: string;
};

/** Puts into the composer what is usually asked of an agent in a repository. Open while it is there. */
export function GitActionsMenu({ anchorRef, onClose, gitProvider }: GitActionsMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  useEscapeBoundary(true);

  // The popup has finalFocus off, so Base UI doesn't return the focus on closing and it is done
  // here by hand. The focus moves before onClose, which may remove the menu.
  function closeOntoAnchor() {
    anchorRef.current?.focus();
    onClose();
  }

  return (
    <Menu.Root
      open
      modal={false}
      onOpenChange={(_isOpen, { reason, event }) => {
        // Tested with contains, so a press on an icon inside the button counts as well. Without a
        // mounted anchor this is undefined, and the press closes the menu like one anywhere else.
        const isOnAnchor = anchorRef.current?.contains(event.target as Node | null);
        // The click that follows closes the menu; closed already, it would open again.
        if (reason === "outside-press" && isOnAnchor) return;
        // The composer takes the focus together with the text.
        if (reason === "escape-key") closeOntoAnchor();
        else onClose();
      }}
    >
      <Menu.Portal {...portalProps}>
        <Menu.Positioner
          anchor={anchorRef}
          positionMethod="fixed"
          align="end"
          sideOffset={4}
          collisionPadding={8}
          className="z-50"
        >
          <Menu.Popup
            data-testid="git-actions-menu"
            aria-label={t(I18nKey.CONVERSATION$OVERVIEW_DIFF_GIT_ACTIONS)}
            finalFocus={false}
            onKeyDown={(event) => {
              // Other keys, such as the arrows, stay with Base UI.
              if (event.key !== "Tab") return;
              // Otherwise the browser would carry out the Tab after the focus has reached the
              // anchor, and move on to the element next to it.
              event.preventDefault();
              // Keeps Base UI's own key handling from acting on the same event.
              event.preventBaseUIHandler();
              closeOntoAnchor();
            }}
            className={cn(
              dropdownListClassName,
              "border-border-subtle bg-tertiary w-52 rounded-md border p-1 shadow-lg outline-none",
            )}
          >
            {ACTIONS.map(({ label, Icon, getPrompt }) => (
              <Menu.Item
                key={label}
                onClick={() =>
                  useConversationStore.getState().setMessageToSend(getPrompt(gitProvider))
                }
                className={cn(
                  contextMenuItemClassName,
                  "data-highlighted:bg-interactive-hover outline-none",
                )}
              >
                <IconMenuLabel icon={<Icon className="size-4" />} text={t(label)} />
              </Menu.Item>
            ))}
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
