/*
 * Pairs a hidden file input with a visible button: a click on the button is passed on to the
 * input, which opens the browser's file picker, and the input's change event starts the upload.
 * While that upload is pending the button is disabled and marked busy.
 */
import type { ProjectArtifact } from "@velquin/agent-server-client";
import { Upload } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useProjectChange } from "#/hooks/projects/use-project-change.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type ProjectUploadButtonProps = {
  projectId: string;
  /** The project's list has the file by now. */
  onUploaded: (file: ProjectArtifact) => void;
  className?: string;
};

export function ProjectUploadButton({
  projectId,
  onUploaded,
  className,
}: ProjectUploadButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const inputRef = useRef<HTMLInputElement>(null);
  const { mutate: upload, isPending } = useProjectChange(
    (service, file: File) => service.uploadArtifact(projectId, file),
    { failure: I18nKey.PROJECTS$UPLOAD_FAILED },
  );
  return (
    <>
      <input
        ref={inputRef}
        type="file"
        data-testid="project-file-input"
        hidden
        onChange={({ target }) => {
          // Taken out before the reset below, because emptying the value empties the input's list
          // of files too.
          const file = target.files?.[0];
          // So that the same file can be chosen again.
          target.value = "";
          // Without a chosen file there is nothing to send. The callback is given here, per
          // upload, so it gets the file that this one stored.
          if (file) upload(file, { onSuccess: onUploaded });
        }}
      />
      <BrandButton
        type="button"
        variant="secondary"
        isDisabled={isPending}
        aria-busy={isPending}
        onClick={() => inputRef.current?.click()}
        startContent={<Upload className="size-4" aria-hidden />}
        {...(className && { className })}
      >
        {t(I18nKey.PROJECTS$UPLOAD)}
      </BrandButton>
    </>
  );
}
