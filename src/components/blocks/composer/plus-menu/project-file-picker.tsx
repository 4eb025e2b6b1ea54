/*
 * Shows a dialog with the files of a project and attaches the one that is clicked. useProjectFiles
 * gives the list, an error flag and the time of reading; a click passes the file's name to the
 * mutation from useAttachProjectArtifact, whose success calls onClose. While that mutation is
 * pending, the file buttons and Cancel are disabled and the dialog ignores its own close request.
 */
import { useTranslation } from "react-i18next";
import { useAttachProjectArtifact } from "../use-attach-project-artifact.ts";
import { useProjectFiles } from "#/components/blocks/projects/use-project-files.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";

/** Adds one of the project's files to the message that is being written. */
export function ProjectFilePicker({
  projectId,
  onClose,
}: {
  projectId: string;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The loading line shows only while there are neither files nor an error. The error line doesn't
  // look at files, so it can stand above a list that is already there. Each file's age is
  // formatted against readAt, not against the time of the render.
  const { files, isError, readAt } = useProjectFiles(projectId);
  // A failed attach doesn't call onClose, so the dialog stays and another file can be picked. The
  // mutation's variables hold the clicked name, which is how just that row is marked as busy.
  const attachment = useAttachProjectArtifact(projectId, { onSuccess: onClose });
  const { isPending } = attachment;
  return (
    <SettingsDialog
      isOpen
      testId="project-file-picker"
      title={t(I18nKey.PROJECTS$ATTACH_TITLE)}
      onClose={() => {
        // Without this check the dialog could still be dismissed by its own means while Cancel
        // refuses, and onClose could run again once the mutation succeeds.
        if (!isPending) onClose();
      }}
      footer={
        <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={onClose}>
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
      }
    >
      <div className="text-sm">
        {!files && !isError && <p role="status">{t(I18nKey.PROJECTS$LOADING)}</p>}
        {isError && (
          <p role="alert" className="text-danger">
            {t(I18nKey.PROJECTS$FILES_LOAD_FAILED)}
          </p>
        )}
        {files?.length === 0 && <p className="text-muted">{t(I18nKey.PROJECTS$FILES_EMPTY)}</p>}
        {files && files.length > 0 && (
          <ul className="custom-scrollbar max-h-80 overflow-y-auto">
            {files.map(({ name, updated_at }) => (
              <li key={name}>
                <button
                  type="button"
                  disabled={isPending}
                  aria-busy={isPending && attachment.variables === name}
                  title={dropDirectionMarks(name)}
                  onClick={() => attachment.mutate(name)}
                  className={cn(
                    contextMenuItemClassName,
                    "w-full justify-between gap-3 disabled:opacity-50 aria-busy:cursor-progress",
                  )}
                >
                  <span dir="auto" className="truncate">
                    {dropDirectionMarks(name)}
                  </span>
                  <span className="text-muted shrink-0 text-xs tabular-nums">
                    {formatTimeDelta(updated_at, readAt)}
                  </span>
                </button>
              </li>
            ))}
          </ul>
        )}
      </div>
    </SettingsDialog>
  );
}
