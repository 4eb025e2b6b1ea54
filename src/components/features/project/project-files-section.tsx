/*
 * Lists a project's files with their source and age, and lets the user upload, preview, download
 * and delete them. The open file and the one to delete are kept as names, not as objects, so a
 * refreshed list can't leave an outdated file behind in the state. An upload sets the open name,
 * and the preview follows as soon as the list holds that file. Each row has a download mutation of
 * its own, while one deletion mutation and one dialog serve the whole list.
 */
import { useMutation } from "@tanstack/react-query";
import { compactId, type ProjectArtifact } from "@velquin/agent-server-client";
import { Download, type LucideIcon, Trash2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { connect } from "#/api/connect.ts";
import { ProjectsService } from "#/api/projects-service.ts";
import { ProjectFilePreview } from "#/components/blocks/projects/project-file-preview.tsx";
import { ProjectUploadButton } from "#/components/blocks/projects/project-upload-button.tsx";
import { useProjectFiles } from "#/components/blocks/projects/use-project-files.ts";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useProjectChange } from "#/hooks/projects/use-project-change.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { downloadBlob } from "#/utils/browser/download-blob.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import { shortenId } from "#/utils/data/shorten-id.ts";
import { projectConversationPath } from "#/utils/projects/project-paths.ts";
import { FileList, FileRow } from "./file-list.tsx";
import { ProjectNotice, ProjectSection } from "./project-section.tsx";

type IconButtonProps = {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
  isBusy?: boolean;
};

/**
 * Being busy also disables the button, so a second press can't start the same work again. The icon
 * is hidden from assistive technology, which gets the label that the tooltip shows to others.
 */
function IconButton({ icon: Icon, label, onClick, isBusy = false }: IconButtonProps) {
  return (
    <StyledTooltip content={label} placement="top" tooltipClassName="max-w-72 wrap-anywhere">
      <button
        type="button"
        aria-label={label}
        aria-busy={isBusy}
        disabled={isBusy}
        onClick={onClick}
        className={cn(
          formControlMutedIconButtonClassName,
          "size-8 rounded-md disabled:cursor-not-allowed disabled:opacity-50 pointer-coarse:size-10",
        )}
      >
        <Icon className="size-4" aria-hidden />
      </button>
    </StyledTooltip>
  );
}

/**
 * A component of its own because hooks can't be called in a loop: this way each row has its own
 * isPending, and one running download leaves the other rows' buttons usable.
 */
function DownloadButton({ projectId, name }: { projectId: string; name: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const { mutate: download, isPending } = useMutation({
    // Asks for the file by its unchanged name, since that is what identifies it; the form without
    // direction marks is for the label. An error while connecting, fetching or saving rejects the
    // mutation and ends in onError.
    mutationFn: async () =>
      downloadBlob(await connect(active, ProjectsService).downloadArtifact(projectId, name), name),
    // Shows a message made for downloads, which is why the meta below asks for no other toast.
    onError: (error) => displayRequestErrorToast(error, t(I18nKey.PROJECTS$FILE_DOWNLOAD_FAILED)),
    meta: { disableToast: true },
  });
  return (
    <IconButton
      icon={Download}
      label={t(I18nKey.PROJECTS$FILE_DOWNLOAD, { name: dropDirectionMarks(name) })}
      isBusy={isPending}
      onClick={() => download()}
    />
  );
}

type Titles = ReadonlyMap<string, string>;

/**
 * Three cases: a file from the user, one from a conversation whose id isn't given, and one with an
 * id, which gets a link. The source is checked first, so a user's file gets no link even if it has
 * an id.
 */
function ArtifactSourceLabel({ file, titles }: { file: ProjectArtifact; titles: Titles }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (file.source === "user") return t(I18nKey.PROJECTS$FILE_FROM_YOU);
  if (!file.conversation_id) return t(I18nKey.PROJECTS$FILE_FROM_A_CONVERSATION);
  // The titles are keyed by compact id, so the id must be brought into that form before the
  // lookup. One that isn't in the map still gets its link, with a shortened id as the text.
  const id = compactId(file.conversation_id);
  // The link is relative because the row's press layer covers the details; without that class a
  // press would toggle the preview and not follow the link.
  return (
    <>
      <span className="shrink-0">{t(I18nKey.PROJECTS$FILE_FROM_CONVERSATION)}</span>
      <NavigationLink
        to={projectConversationPath(id)}
        title={id}
        dir="auto"
        className="text-link relative min-w-0 truncate hover:underline"
      >
        {titles.get(id) ?? shortenId(id)}
      </NavigationLink>
    </>
  );
}

type ProjectFilesSectionProps = {
  projectId: string;
  /** Of the project's conversations, by compact id. */
  titles: Titles;
};

/** What the user has given to the project, and what its conversations have made for it. */
export function ProjectFilesSection({ projectId, titles }: ProjectFilesSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The default lets the count and the lookups work before there is data. After an error the empty
  // notice is held back, as a failed read doesn't show that there are no files; files that are
  // still at hand are listed below the alert.
  const { files = [], isError, readAt } = useProjectFiles(projectId);
  // A single name, so opening one file closes the one before; pressing the open row sets it back
  // to null.
  const [openName, setOpenName] = useState<string | null>(null);
  // Opens the dialog when set and is also what the deletion is called with. It is cleared when the
  // request settles, whether that worked or not, or when the user cancels.
  const [nameToDelete, setNameToDelete] = useState<string | null>(null);
  const deletion = useProjectChange(
    (service, name: string) => service.deleteArtifact(projectId, name),
    { failure: I18nKey.PROJECTS$FILE_DELETE_FAILED },
  );
  // Undefined when nothing is open or the list doesn't hold the name. If "a.txt" is open and gets
  // deleted, openName still says "a.txt", but the preview goes as soon as the list comes without
  // it.
  const openFile = files.find(({ name }) => name === openName);
  return (
    <ProjectSection
      title={t(I18nKey.PROJECTS$FILES)}
      count={files.length}
      action={
        <ProjectUploadButton projectId={projectId} onUploaded={({ name }) => setOpenName(name)} />
      }
    >
      {isError && <ErrorAlert>{t(I18nKey.PROJECTS$FILES_LOAD_FAILED)}</ErrorAlert>}
      {!isError && files.length === 0 && (
        <ProjectNotice>{t(I18nKey.PROJECTS$FILES_EMPTY)}</ProjectNotice>
      )}
      {files.length > 0 && (
        <FileList>
          {files.map((file) => (
            <FileRow
              key={file.name}
              name={file.name}
              isOpen={file.name === openName}
              onToggle={() => setOpenName(file.name === openName ? null : file.name)}
              details={
                <>
                  <ArtifactSourceLabel file={file} titles={titles} />
                  <span className="shrink-0">· {formatTimeDelta(file.updated_at, readAt)}</span>
                </>
              }
            >
              <DownloadButton projectId={projectId} name={file.name} />
              <IconButton
                icon={Trash2}
                label={t(I18nKey.PROJECTS$FILE_DELETE, { name: dropDirectionMarks(file.name) })}
                onClick={() => setNameToDelete(file.name)}
              />
            </FileRow>
          ))}
        </FileList>
      )}
      {openFile && <ProjectFilePreview projectId={projectId} file={openFile} />}
      {nameToDelete !== null && (
        <ConfirmationModal
          text={t(I18nKey.PROJECTS$FILE_DELETE_CONFIRM, { name: dropDirectionMarks(nameToDelete) })}
          confirmText={t(I18nKey.BUTTON$DELETE)}
          isDestructive
          isConfirming={deletion.isPending}
          onConfirm={() =>
            deletion.mutate(nameToDelete, { onSettled: () => setNameToDelete(null) })
          }
          onCancel={() => setNameToDelete(null)}
        />
      )}
    </ProjectSection>
  );
}
