import { useTranslation } from "react-i18next";
import { PlainText } from "#/components/shared/plain-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function PreviewFailure() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <p role="alert" className="text-danger text-sm">
      {t(I18nKey.PROJECTS$FILE_PREVIEW_FAILED)}
    </p>
  );
}

export function PreviewLoading() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <p role="status" className="text-muted text-sm">
      {t(I18nKey.PROJECTS$LOADING)}
    </p>
  );
}

type TextPreviewProps = {
  name: string;
  /** Of the query that reads it. */
  text: string | undefined;
  isError: boolean;
};

/** A file that belongs to a project, as it is written. */
export function TextPreview({ name, text, isError }: TextPreviewProps) {
  if (isError) return <PreviewFailure />;
  if (text === undefined) return <PreviewLoading />;
  return (
    <div
      role="region"
      aria-label={name}
      // It scrolls, so the keyboard must get there.
      tabIndex={0}
      dir="auto"
      className="border-border-subtle bg-surface-deep max-h-96 overflow-y-auto rounded-lg border p-3 font-mono text-xs leading-5"
    >
      <PlainText text={text} />
    </div>
  );
}
