/*
 * Lists a project's memory files and previews the one that is open. The list comes from one query
 * and a file's text from a second, which belongs to the preview component and so isn't used until
 * a row is opened. Rows here can't be changed, downloaded or deleted.
 */
import { useQuery } from "@tanstack/react-query";
import type { ProjectMemoryFile } from "@velquin/agent-server-client";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { TextPreview } from "#/components/blocks/projects/text-preview.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { projectMemoryFileQuery } from "#/hooks/projects/projects-query.ts";
import { useProjectMemory } from "#/hooks/projects/use-projects.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import { FileList, FileRow } from "./file-list.tsx";
import { ProjectNotice, ProjectSection } from "./project-section.tsx";

function ProjectMemoryPreview({ projectId, file }: { projectId: string; file: ProjectMemoryFile }) {
  // The revision from the list goes into the query with the name, so the text asked for is that of
  // the listed version. Until it arrives data is undefined, and TextPreview is given it as it is.
  const { data, isError } = useQuery(
    projectMemoryFileQuery(useActiveBackend(), projectId, file.name, file.revision),
  );
  return <TextPreview name={file.name} text={data} isError={isError} />;
}

/** What the project's conversations have written down for those after them. */
export function ProjectMemorySection({ projectId }: { projectId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // dataUpdatedAt is when the list was last read successfully. Ages are measured from it, so they
  // stay the same when the component merely renders again.
  const { data: files = [], dataUpdatedAt } = useProjectMemory(projectId);
  const [openName, setOpenName] = useState<string | null>(null);
  // Looked up on each render, so the preview gets the file's current revision after a refresh, and
  // disappears if the file is no longer listed.
  const openFile = files.find(({ name }) => name === openName);
  return (
    <ProjectSection title={t(I18nKey.PROJECTS$MEMORY)} count={files.length}>
      {files.length === 0 ? (
        <ProjectNotice>{t(I18nKey.PROJECTS$MEMORY_EMPTY)}</ProjectNotice>
      ) : (
        <FileList>
          {files.map(({ name, updated_at }) => (
            <FileRow
              key={name}
              name={name}
              isOpen={name === openName}
              onToggle={() => setOpenName(name === openName ? null : name)}
              details={formatTimeDelta(updated_at, dataUpdatedAt)}
            />
          ))}
        </FileList>
      )}
      {openFile && <ProjectMemoryPreview projectId={projectId} file={openFile} />}
    </ProjectSection>
  );
}
