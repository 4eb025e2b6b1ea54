/*
 * Lists the folders saved on their own, then each parent with the folders found through it. A
 * remove button doesn't remove at once: it stores a question, made of a text and the action to
 * run, and the confirmation modal is drawn while there is one. Confirming runs the action and
 * clears the question, cancelling only clears it. The lists come from the caller, so a removed
 * folder vanishes once the caller passes new ones.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LongList } from "#/components/shared/long-list.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgFolder } from "#/icons/folder.tsx";
import type { Workspace, WorkspaceParent } from "#/types/workspace.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import { groupByParent } from "./group-by-parent.ts";

/**
 * Pixels, for one line of small text; a name is cut off rather than wrapped.
 */
const ESTIMATED_NAME_HEIGHT = 20;

/**
 * The path identifies a folder, both as a key and in the callbacks for removal.
 */
const getPath = ({ path }: Workspace) => path;
/**
 * Names only: a folder under a parent has no remove button and leaves this list with its parent.
 */
const renderName = ({ name }: Workspace) => <span className="block truncate">{name}</span>;

type ManageWorkspacesModalProps = {
  workspaces: readonly Workspace[];
  workspaceParents: readonly WorkspaceParent[];
  /**
   * Called by the dialog and by its Done button. Removals have been reported by then, so there is
   * nothing left to save.
   */
  onClose: () => void;
  /**
   * For a folder saved on its own; those found through a parent don't come this way.
   */
  onRemove: (path: string) => void;
  onRemoveParent: (path: string) => void;
};

/**
 * Carries its own action, so one modal serves both kinds of folder without knowing which was
 * pressed.
 */
type Question = { text: string; remove: () => void };

/** Lists the saved folders and takes them off the list. The folders themselves stay. */
export function ManageWorkspacesModal({
  workspaces,
  workspaceParents,
  onClose,
  onRemove,
  onRemoveParent,
}: ManageWorkspacesModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Null while nothing is asked. There is room for one question, so a new one replaces the last.
  const [question, setQuestion] = useState<Question | null>(null);
  // Opening or closing a question draws the dialog again, but the groups are built anew only for
  // another list of workspaces.
  const groups = useMemo(() => groupByParent(workspaces), [workspaces]);
  // The null group holds the folders without a parent path; it is absent from the map when there
  // are none.
  const saved = groups.get(null) ?? [];

  return (
    <SettingsDialog
      isOpen
      onClose={onClose}
      title={t(I18nKey.HOME$MANAGE_WORKSPACES)}
      width="lg"
      testId="manage-workspaces"
      footer={
        <BrandButton type="button" variant="primary" onClick={onClose}>
          {t(I18nKey.HOME$DONE)}
        </BrandButton>
      }
    >
      <div className="custom-scrollbar -m-1 flex max-h-[60dvh] flex-col gap-4 overflow-y-auto p-1">
        {saved.length + workspaceParents.length === 0 && (
          <p className="text-muted text-sm">{t(I18nKey.HOME$MANAGE_WORKSPACES_EMPTY)}</p>
        )}
        {saved.length > 0 && (
          <ul className="flex flex-col gap-2">
            {saved.map(({ name, path }) => (
              <li key={path}>
                <SavedFolder
                  name={name}
                  path={path}
                  removeLabel={t(I18nKey.HOME$REMOVE_WORKSPACE)}
                  onRemove={() =>
                    setQuestion({
                      text: t(I18nKey.HOME$REMOVE_WORKSPACE_CONFIRMATION, {
                        name: dropDirectionMarks(name),
                      }),
                      // Keeps the path of this row until the user confirms.
                      remove: () => onRemove(path),
                    })
                  }
                />
              </li>
            ))}
          </ul>
        )}
        {workspaceParents.length > 0 && (
          <section aria-label={t(I18nKey.HOME$WORKSPACE_PARENTS)} className="flex flex-col gap-2">
            <h3 className="text-muted text-xs">{t(I18nKey.HOME$WORKSPACE_PARENTS)}</h3>
            {workspaceParents.map(({ name, path }) => {
              // A parent without any folders isn't in the map. It is still listed, with an empty
              // list below it and a count of 0 in its question.
              const children = groups.get(path) ?? [];
              return (
                <div key={path}>
                  <SavedFolder
                    name={name}
                    path={path}
                    removeLabel={t(I18nKey.HOME$REMOVE_WORKSPACE_PARENT)}
                    onRemove={() =>
                      setQuestion({
                        text: t(I18nKey.HOME$REMOVE_WORKSPACE_PARENT_CONFIRMATION, {
                          name: dropDirectionMarks(name),
                          count: children.length,
                        }),
                        // Reports the parent's path alone, not the paths of its folders.
                        remove: () => onRemoveParent(path),
                      })
                    }
                  />
                  <div className="text-muted custom-scrollbar mt-1 max-h-40 overflow-y-auto ps-6 text-sm">
                    <LongList
                      items={children}
                      getKey={getPath}
                      renderItem={renderName}
                      estimatedItemHeight={ESTIMATED_NAME_HEIGHT}
                    />
                  </div>
                </div>
              );
            })}
          </section>
        )}
      </div>
      {question && (
        <ConfirmationModal
          text={question.text}
          onCancel={() => setQuestion(null)}
          onConfirm={() => {
            // The action goes first, then the question is cleared, which closes the modal without
            // waiting for the removal to finish.
            question.remove();
            setQuestion(null);
          }}
        />
      )}
    </SettingsDialog>
  );
}

/**
 * The label differs between a folder and a parent, so it comes from outside.
 */
type SavedFolderProps = Pick<Workspace, "name" | "path"> & {
  removeLabel: string;
  onRemove: () => void;
};

/**
 * Used for folders and parents alike. Its button only calls back; asking for confirmation is left
 * to the modal above. The full path is in the tooltip, since the line may be cut off.
 */
function SavedFolder({ name, path, removeLabel, onRemove }: SavedFolderProps) {
  return (
    <div className="flex items-center gap-2">
      <SvgFolder aria-hidden className="text-muted size-4 shrink-0" />
      <div className="min-w-0 flex-1 text-sm">
        <div className="truncate">{name}</div>
        <div title={path} className="text-muted truncate text-xs">
          <bdi>{path}</bdi>
        </div>
      </div>
      <BrandButton type="button" variant="secondary" onClick={onRemove}>
        {removeLabel}
      </BrandButton>
    </div>
  );
}
