import { useQuery } from "@tanstack/react-query";
import type { ProjectArtifact } from "@velquin/agent-server-client";
import { useCallback } from "react";
import { useTranslation } from "react-i18next";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  projectArtifactBlobQuery,
  projectArtifactTextQuery,
} from "#/hooks/projects/projects-query.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  projectArtifactKind,
  projectArtifactMimeType,
} from "#/utils/projects/project-artifact-kind.ts";
import { PreviewFailure, PreviewLoading, TextPreview } from "./text-preview.tsx";

type ProjectFilePreviewProps = { projectId: string; file: ProjectArtifact };

const pictureClassName = "mx-auto max-h-96 max-w-full rounded-lg object-contain";

function useFileText(projectId: string, { name, updated_at }: ProjectArtifact) {
  return useQuery(projectArtifactTextQuery(useActiveBackend(), projectId, name, updated_at));
}

function TextFile({ projectId, file }: ProjectFilePreviewProps) {
  const { data, isError } = useFileText(projectId, file);
  return <TextPreview name={file.name} text={data} isError={isError} />;
}

/**
 * A drawing can hold scripts. As a picture it runs none, but the user may open it in a window of its
 * own: there, an object URL would have the page's origin, and a data address has none.
 */
function DrawingFile({ projectId, file }: ProjectFilePreviewProps) {
  const { data, isError } = useFileText(projectId, file);
  if (isError) return <PreviewFailure />;
  if (data === undefined) return <PreviewLoading />;
  const address = `data:image/svg+xml,${encodeURIComponent(data)}`;
  return <img src={address} alt={file.name} className={pictureClassName} />;
}

/** Gives the element the bytes for as long as it is there. */
const useSource = (blob: Blob | undefined) =>
  useCallback(
    (element: HTMLImageElement | HTMLIFrameElement | null) => {
      if (!element || !blob) return undefined;
      const address = URL.createObjectURL(blob);
      element.src = address;
      return () => URL.revokeObjectURL(address);
    },
    [blob],
  );

function BinaryFile({ projectId, file: { name, updated_at } }: ProjectFilePreviewProps) {
  const { data, isError } = useQuery(
    projectArtifactBlobQuery(useActiveBackend(), projectId, name, updated_at),
  );
  const setSource = useSource(data);
  if (isError) return <PreviewFailure />;
  if (!data) return <PreviewLoading />;
  if (projectArtifactKind(name) === "image") {
    return <img ref={setSource} alt={name} className={pictureClassName} />;
  }
  return (
    // No browser shows a PDF in a sandbox. Its type is set by us, so that nothing else can run here.
    <iframe
      ref={setSource}
      title={name}
      className="border-border-subtle h-[min(70dvh,40rem)] w-full rounded-lg border bg-white"
    />
  );
}

/** Agents and repositories write these files: nothing in them may run here, or load from elsewhere. */
export function ProjectFilePreview(props: ProjectFilePreviewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { name, updated_at } = props.file;
  const kind = projectArtifactKind(name);
  if (kind === "text") return <TextFile {...props} />;
  if (kind === "other") {
    return <p className="text-muted text-sm">{t(I18nKey.PROJECTS$FILE_NO_PREVIEW)}</p>;
  }
  if (projectArtifactMimeType(name) === "image/svg+xml") return <DrawingFile {...props} />;
  return <BinaryFile key={`${name} ${updated_at}`} {...props} />;
}
