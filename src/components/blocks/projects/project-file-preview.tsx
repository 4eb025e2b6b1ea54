import { useQuery } from "@tanstack/react-query";
import type { ProjectArtifact } from "@velquin/agent-server-client";
import { ExternalLink } from "lucide-react";
import { useCallback, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  projectArtifactBlobQuery,
  projectArtifactTextQuery,
} from "#/hooks/projects/projects-query.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  projectArtifactKind,
  projectArtifactMimeType,
} from "#/utils/projects/project-artifact-kind.ts";
import { isLightDrawing } from "#/utils/data/is-light-drawing.ts";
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
 * own: there, an object URL would have the page's origin, and a data address has none. One that would take
 * too long to draw shows as it is written.
 */
function DrawingFile({ projectId, file }: ProjectFilePreviewProps) {
  const { data, isError } = useFileText(projectId, file);
  const address = useMemo(
    () =>
      data && isLightDrawing(data) ? `data:image/svg+xml,${encodeURIComponent(data)}` : undefined,
    [data],
  );
  if (!address) return <TextPreview name={file.name} text={data} isError={isError} />;
  return <img src={address} alt={file.name} className={pictureClassName} />;
}

/** Gives the element the bytes for as long as it is there. */
const useAddress = (blob: Blob | undefined) =>
  useCallback(
    (element: HTMLImageElement | HTMLAnchorElement | null) => {
      if (!element || !blob) return undefined;
      const address = URL.createObjectURL(blob);
      element.setAttribute(element instanceof HTMLAnchorElement ? "href" : "src", address);
      return () => URL.revokeObjectURL(address);
    },
    [blob],
  );

function BinaryFile({ projectId, file: { name, updated_at } }: ProjectFilePreviewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data, isError } = useQuery(
    projectArtifactBlobQuery(useActiveBackend(), projectId, name, updated_at),
  );
  const setAddress = useAddress(data);
  if (isError) return <PreviewFailure />;
  if (!data) return <PreviewLoading />;
  if (projectArtifactKind(name) === "image") {
    return <img ref={setAddress} alt={name} className={pictureClassName} />;
  }
  return (
    // Browsers run the scripts of a PDF, and no sandbox may hold it: in a frame it would speak for us.
    <a
      ref={setAddress}
      target="_blank"
      rel="noopener noreferrer"
      className={cn(
        formControlButtonClassName,
        "border-control bg-base-secondary text-contrast hover:bg-surface-raised w-fit border",
      )}
    >
      <ExternalLink className="size-4" aria-hidden />
      {t(I18nKey.FILES$OPEN_IN_NEW_WINDOW)}
    </a>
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
