/*
 * Shows a project's files in two groups, those from agents and those from the user, below a button
 * for uploading more. The list comes from useProjectFiles, and one piece of state, the name of the
 * open file, decides which row unfolds its preview. A row reports a click through onToggle and
 * doesn't keep for itself whether it is open, so opening one file closes the other, even across
 * groups. An upload sets the same state, which opens the new file as soon as a row of that name is
 * in the list.
 */
import type { ProjectArtifact } from "@velquin/agent-server-client";
import { Paperclip } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { ProjectFilePreview } from "#/components/blocks/projects/project-file-preview.tsx";
import { ProjectPanelGroup } from "#/components/blocks/projects/project-panel-group.tsx";
import { ProjectUploadButton } from "#/components/blocks/projects/project-upload-button.tsx";
import { useAttachProjectArtifact } from "#/components/blocks/composer/use-attach-project-artifact.ts";
import { useProjectFiles } from "#/components/blocks/projects/use-project-files.ts";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";

const GROUPS = [
  { source: "agent", label: I18nKey.PROJECTS$FILES_FROM_AGENTS },
  { source: "user", label: I18nKey.PROJECTS$FILES_FROM_YOU },
] as const;

/**
 * The request gets the name as it is stored, while the label gets the cleaned one. Passing the
 * cleaned name on could miss the file, as it may differ from the stored one.
 */
function AttachButton({ projectId, name }: { projectId: string; name: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // While the request runs, isPending disables the button, so a second click can't start the same
  // request again.
  const { mutate: attach, isPending } = useAttachProjectArtifact(projectId);
  const label = t(I18nKey.PROJECTS$ATTACH_NAMED, { name: dropDirectionMarks(name) });
  return (
    <StyledTooltip content={label} placement="top" tooltipClassName="max-w-72 wrap-anywhere">
      <button
        type="button"
        aria-label={label}
        aria-busy={isPending}
        disabled={isPending}
        onClick={() => attach(name)}
        className="border-border text-muted hover:text-contrast hover:bg-interactive-hover relative flex h-7 shrink-0 cursor-pointer items-center gap-1 rounded-md border px-2 text-xs disabled:cursor-not-allowed disabled:opacity-50 pointer-coarse:h-10"
      >
        <Paperclip className="size-3" aria-hidden />
        {t(I18nKey.PROJECTS$ATTACH)}
      </button>
    </StyledTooltip>
  );
}

type FileRowProps = {
  projectId: string;
  file: ProjectArtifact;
  /** Who has made it, and when. */
  details: ReactNode;
  isOpen: boolean;
  onToggle: () => void;
};

/**
 * The toggle button spreads an invisible `after` layer over the whole `relative` box around it, so
 * a click beside the text toggles too. The attach button is `relative` as well and comes later in
 * the markup, which puts it above that layer; otherwise its clicks would land on the toggle.
 */
function FileRow({ projectId, file, details, isOpen, onToggle }: FileRowProps) {
  // Else a program could pass for a picture.
  const shownName = dropDirectionMarks(file.name);
  return (
    <li className={cn("rounded-lg", isOpen && "bg-interactive-hover-low")}>
      <div className="hover:bg-interactive-hover-low relative flex items-center gap-2 rounded-lg px-2 py-1.5">
        <button
          type="button"
          aria-expanded={isOpen}
          title={shownName}
          onClick={onToggle}
          className="flex min-w-0 flex-1 cursor-pointer flex-col items-start text-start after:absolute after:inset-0 after:rounded-lg after:-outline-offset-2 focus-visible:outline-none focus-visible:after:outline-2"
        >
          <span dir="auto" className="text-contrast max-w-full truncate">
            {shownName}
          </span>
          <span className="text-muted max-w-full truncate text-xs">{details}</span>
        </button>
        <AttachButton projectId={projectId} name={file.name} />
      </div>
      {isOpen && (
        <div className="p-2 pt-1">
          <ProjectFilePreview projectId={projectId} file={file} />
        </div>
      )}
    </li>
  );
}

type ProjectFilesViewProps = {
  projectId: string;
  getMemberName: (conversationId: string) => string;
};

export function ProjectFilesView({ projectId, getMemberName }: ProjectFilesViewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { files, isError, readAt } = useProjectFiles(projectId);
  // Null means that no preview is open. Names serve as identity here and as React keys below, so
  // they have to be unique within a group, and across both for a single row to open.
  const [openName, setOpenName] = useState<string | null>(null);

  // A user's file is answered first, whatever conversation_id it carries. An agent's file without
  // a conversation gets a general wording instead of a name.
  function nameMaker({ source, conversation_id }: ProjectArtifact): string {
    if (source === "user") return t(I18nKey.PROJECTS$FILE_FROM_YOU);
    return conversation_id
      ? getMemberName(conversation_id)
      : t(I18nKey.PROJECTS$FILE_FROM_A_CONVERSATION);
  }

  // The empty text needs a list that has arrived without entries and without an error. While files
  // is undefined and nothing has failed, only the two groups stand below the button, each with a
  // count of 0.
  return (
    <div className="flex flex-col gap-3 text-sm">
      <ProjectUploadButton
        projectId={projectId}
        onUploaded={({ name }) => setOpenName(name)}
        className="w-full border-dashed"
      />
      {isError && <ErrorAlert>{t(I18nKey.PROJECTS$FILES_LOAD_FAILED)}</ErrorAlert>}
      {files?.length === 0 && !isError && (
        <p className="text-muted p-4 text-center text-balance">{t(I18nKey.PROJECTS$FILES_EMPTY)}</p>
      )}
      {GROUPS.map(({ source, label }) => {
        // The filter keeps the order that useProjectFiles delivers, so any sorting has to happen
        // before this point.
        const made = files?.filter((file) => file.source === source) ?? [];
        return (
          <ProjectPanelGroup
            key={source}
            id={`files-${source}`}
            label={t(label)}
            count={made.length}
          >
            <ul>
              {made.map((file) => (
                <FileRow
                  key={file.name}
                  projectId={projectId}
                  file={file}
                  details={
                    <>
                      <bdi>{nameMaker(file)}</bdi> · {formatTimeDelta(file.updated_at, readAt)}
                    </>
                  }
                  isOpen={file.name === openName}
                  onToggle={() => setOpenName(file.name === openName ? null : file.name)}
                />
              ))}
            </ul>
          </ProjectPanelGroup>
        );
      })}
    </div>
  );
}
