/*
 * Draws the menu of the open conversation and the dialogs that its entries open. `opened` governs
 * only the menu itself; the dialogs hang on state kept here and in the actions hook, so they
 * outlast the menu as long as this component stays mounted. What is offered follows from the
 * conversation's record, the backend's offers and the flags of the actions hook. Renaming is
 * handed back through `onRename`, since the title field stands in the parent's place and not here.
 */
import { Download, FileOutput, Gauge, SquareKanban } from "lucide-react";
import { type RefObject, useState } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { ArchivedConversationTooltip } from "#/components/blocks/conversation-menu/archived-conversation-tooltip.tsx";
import { ConversationDialogs } from "#/components/blocks/conversation-menu/conversation-dialogs.tsx";
import { useConversationContextMenuActions } from "#/components/blocks/conversation-menu/use-conversation-context-menu-actions.ts";
import { ButtonMenu } from "#/components/shared/menu/button-menu.tsx";
import { MenuEntry } from "#/components/shared/menu/menu-entry.tsx";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import {
  turnIntoProjectLabelKey,
  useConversationProjectAction,
} from "#/hooks/projects/use-turn-into-project.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCloseSmall } from "#/icons/close-small.tsx";
import { SvgHooks } from "#/icons/hooks.tsx";
import { SvgSkills } from "#/icons/skills.tsx";
import { SvgTools } from "#/icons/tools.tsx";
import { SvgUDelete } from "#/icons/u-delete.tsx";
import { SvgUEdit } from "#/icons/u-edit.tsx";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import type { TranscriptExport } from "./transcript-export.ts";
import { SharingRow } from "./sharing-row.tsx";

type ConversationNameMenuProps = {
  /**
   * Spread into the menu as it is, so that the menu knows the button it belongs to by both ref and
   * id.
   */
  button: { buttonRef: RefObject<HTMLButtonElement | null>; buttonId: string };
  /** Null once the menu is closed; the dialog that it has opened stays. */
  opened: "by-key" | "by-pointer" | null;
  onClose: () => void;
  onRename: () => void;
  /**
   * Without it there is neither an export entry nor an export dialog. The component is renamed to
   * `ExportDialog` below because JSX takes a lower-case name for an HTML tag.
   */
  transcriptExport?: TranscriptExport;
};

/** What can be done with the open conversation. */
export function ConversationNameMenu({
  button,
  opened,
  onClose,
  onRename,
  transcriptExport: ExportDialog,
}: ConversationNameMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  // Changes only the wording of the stop entry: "stop sandbox" where the backend offers sandboxes,
  // "stop conversation" where it does not. Whether the entry appears at all is up to
  // `shouldShowStop`.
  const hasSandbox = offers(backend, "sandboxes");
  const { data: record } = useConversationRecord();
  const isArchived = isSandboxUnavailable(record?.sandbox_status);
  const projectAction = useConversationProjectAction(record);
  const actions = useConversationContextMenuActions();
  // Kept apart from `actions.dialog`, because the export dialog comes in as a prop and is not one
  // of those that `ConversationDialogs` is given by name.
  const [isExporting, setIsExporting] = useState(false);

  // For what stays possible in an archived conversation, such as renaming, exporting or deleting.
  // The label's key is also the React key, so one section must not hold the same label twice.
  const entry = (icon: MenuIcon, label: I18nKey, onSelect: () => void) => (
    <MenuEntry key={label} icon={icon} label={t(label)} onSelect={onSelect} />
  );
  /** Needs the conversation's workspace, which an archived one has lost. */
  const liveEntry = (icon: MenuIcon, label: I18nKey, onSelect: () => void) => (
    <ArchivedConversationTooltip key={label} isDisabled={isArchived}>
      <MenuEntry icon={icon} label={t(label)} onSelect={onSelect} isDisabled={isArchived} />
    </ArchivedConversationTooltip>
  );
  // A function, so that entries are built only while the menu is open. A condition that fails
  // leaves its falsy value in the array instead of shortening it: without a project action, the
  // second section is still there and holds one falsy item.
  const sections = () => [
    [entry(SvgUEdit, I18nKey.BUTTON$RENAME, onRename)],
    [
      projectAction &&
        entry(SquareKanban, turnIntoProjectLabelKey(projectAction.action), projectAction.run),
    ],
    [
      actions.shouldShowSkills &&
        liveEntry(SvgSkills, I18nKey.CONVERSATION$SHOW_SKILLS, () => actions.openDialog("skills")),
      actions.shouldShowHooks &&
        liveEntry(SvgHooks, I18nKey.CONVERSATION$SHOW_HOOKS, () => actions.openDialog("hooks")),
      actions.shouldShowAgentTools &&
        liveEntry(SvgTools, I18nKey.BUTTON$SHOW_AGENT_TOOLS_AND_METADATA, () =>
          actions.openDialog("tools"),
        ),
      ExportDialog &&
        entry(FileOutput, I18nKey.BUTTON$EXPORT_TRANSCRIPT, () => setIsExporting(true)),
      entry(
        Download,
        I18nKey.BUTTON$DOWNLOAD_CONVERSATION_DATA,
        actions.handleDownloadConversation,
      ),
    ],
    [
      entry(Gauge, I18nKey.BUTTON$DISPLAY_COST, actions.handleDisplayCost),
      offers(backend, "accounts") && record && (
        <SharingRow
          key="sharing"
          record={record}
          shareUrl={actions.shareUrl}
          onCopyLink={() => void actions.handleCopyShareLink()}
          onToggle={actions.handleTogglePublic}
        />
      ),
      actions.shouldShowStop &&
        liveEntry(
          SvgCloseSmall,
          hasSandbox ? I18nKey.COMMON$STOP_SANDBOX : I18nKey.COMMON$STOP_CONVERSATION,
          () => actions.openDialog("stop"),
        ),
      entry(SvgUDelete, I18nKey.COMMON$DELETE_CONVERSATION, () => actions.openDialog("delete")),
    ],
  ];
  // Three independent siblings. If a dialog were drawn inside the menu's branch, it would vanish
  // as soon as `opened` became null, which is just when the user has chosen the entry that opens
  // it.
  return (
    <>
      {opened && (
        <ButtonMenu
          {...button}
          isOpenedByKey={opened === "by-key"}
          onClose={onClose}
          align="start"
          sections={sections()}
        />
      )}
      {actions.dialog && (
        <ConversationDialogs dialog={actions.dialog} onClose={actions.closeDialog} />
      )}
      {ExportDialog && isExporting && <ExportDialog onClose={() => setIsExporting(false)} />}
    </>
  );
}
