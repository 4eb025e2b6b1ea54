/*
 * Offers a menu for one factory, with entries for adding automations, renaming and deleting, and
 * renders the dialog that each entry opens. Which dialog is open is state of the caller, as is the
 * deletion, while the renaming is handled here. Choosing an entry only sets that state, and the
 * request goes out when the dialog is confirmed.
 */
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { AutomationActionsMenu } from "#/components/blocks/automations/automation-actions-menu.tsx";
import { DeleteConfirmationModal } from "#/components/shared/modals/delete-confirmation-modal.tsx";
import { useRenameFactory, type useDeleteFactory } from "#/hooks/factories/use-factories.ts";
import { useWorklogsSupport } from "#/hooks/factories/use-worklogs.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUDelete } from "#/icons/u-delete.tsx";
import { SvgUEdit } from "#/icons/u-edit.tsx";
import type { AutomationFactory } from "#/types/automation.ts";
import { FACTORIES_PATH } from "#/utils/automations/factory-paths.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { AddAutomationsModal } from "./add-automations-modal.tsx";
import { FactoryNameModal } from "./factory-name-modal.tsx";

/**
 * A single value instead of three flags, so two of the dialogs can't be open together.
 */
export type FactoryDialog = "add" | "rename" | "delete";

type FactoryActionsProps = {
  factory: AutomationFactory;
  /** The dialog that is open. */
  open: FactoryDialog | null;
  setOpen: (dialog: FactoryDialog | null) => void;
  /**
   * The mutation is passed in, so the caller can follow its progress as well.
   */
  deletion: ReturnType<typeof useDeleteFactory>;
};

/** What can be done with a factory, and the dialogs in which it is done. */
export function FactoryActions({ factory, open, setOpen, deletion }: FactoryActionsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { id, name } = factory;
  const close = () => setOpen(null);
  // Only chooses the text of the delete confirmation.
  const hasWorklogs = useWorklogsSupport().isSupported;
  const renaming = useRenameFactory();
  // Takes the fallback text first and returns the handler, so that renaming can pass it directly
  // as onError and deletion can call it after closing.
  const tellFailure = (fallback: I18nKey) => (error: unknown) =>
    displayErrorToast(getApiErrorMessage(error, t(fallback)));

  // The adding and renaming dialogs are mounted only while open. The renaming one also has the
  // name as its key, so it starts over with the new initial name if that changes. When renaming
  // fails it stays open with what was typed, under an error toast.
  return (
    <>
      <AutomationActionsMenu
        label={t(I18nKey.FEATURED_AUTOMATIONS$ROW_MENU_LABEL, { name })}
        items={[
          {
            label: t(I18nKey.FACTORIES$ADD_AUTOMATIONS),
            icon: Plus,
            onClick: () => setOpen("add"),
          },
          { label: t(I18nKey.FACTORIES$RENAME), icon: SvgUEdit, onClick: () => setOpen("rename") },
          {
            label: t(I18nKey.AUTOMATIONS$DELETE),
            icon: SvgUDelete,
            onClick: () => setOpen("delete"),
          },
        ]}
      />
      {open === "add" && <AddAutomationsModal factory={factory} onClose={close} />}
      {open === "rename" && (
        <FactoryNameModal
          key={name}
          title={t(I18nKey.FACTORIES$RENAME_TITLE)}
          submitLabel={t(I18nKey.FACTORIES$RENAME)}
          initialName={name}
          isBusy={renaming.isPending}
          onCancel={close}
          onSubmit={(newName) =>
            renaming.mutate(
              { id, name: newName },
              { onSuccess: close, onError: tellFailure(I18nKey.FACTORIES$RENAME_ERROR) },
            )
          }
        />
      )}
      <DeleteConfirmationModal
        isOpen={open === "delete"}
        automationName={name}
        title={t(I18nKey.FACTORIES$DELETE_TITLE)}
        message={t(
          hasWorklogs
            ? I18nKey.FACTORIES$DELETE_CONFIRM_WORKLOGS_MESSAGE
            : I18nKey.FACTORIES$DELETE_CONFIRM_MESSAGE,
          { name },
        )}
        confirmTestId="factory-delete-confirm"
        isConfirming={deletion.isPending}
        onCancel={close}
        onConfirm={() =>
          deletion.mutate(id, {
            // The page of a deleted factory has nothing left to show, so success leads to the
            // list.
            onSuccess: () => void navigate(FACTORIES_PATH),
            onError(error) {
              // Unlike renaming, a failed deletion closes its dialog: there is no input to keep,
              // and another try begins from the menu.
              close();
              tellFailure(I18nKey.FACTORIES$DELETE_ERROR)(error);
            },
          })
        }
      />
    </>
  );
}
