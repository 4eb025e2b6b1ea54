import { Download, ExternalLink } from "lucide-react";
import { type SyntheticEvent, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import type { WorkspaceFileContent } from "#/api/workspace-files/workspace-file-content.ts";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { useDownloadWorkspaceFile } from "#/hooks/workspace-files/use-download-workspace-file.ts";
import { useWorkspaceFileContent } from "#/hooks/workspace-files/use-workspace-file-content.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { FilesTabContentViewMode } from "#/utils/conversations/conversation-local-storage.ts";
import { FileContentViewer } from "./file-content-viewer.tsx";
import { ToolbarButton, toolbarButtonClassName } from "./toolbar-button.tsx";

/**
 * Shows the file in a window of its own. The server has workspaces on the origin that keeps the user's
 * keys, where no page of theirs may run: whatever is written as text is shown as text.
 */
function OpenInNewWindow({ text, staticUrl }: Pick<WorkspaceFileContent, "text" | "staticUrl">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const label = t(I18nKey.FILES$OPEN_IN_NEW_WINDOW);
  // Of a long text this takes a while, and few are opened so.
  const addressRef = useRef<string | null>(null);
  function prepare({ currentTarget }: SyntheticEvent<HTMLAnchorElement>): void {
    if (text === null) return;
    addressRef.current ??= URL.createObjectURL(
      new Blob([text], { type: "text/plain;charset=utf-8" }),
    );
    currentTarget.href = addressRef.current;
  }
  useEffect(
    () => () => {
      if (addressRef.current) URL.revokeObjectURL(addressRef.current);
      addressRef.current = null;
    },
    [text],
  );
  return (
    <a
      href={(text === null && staticUrl) || "about:blank"}
      onPointerEnter={prepare}
      onFocus={prepare}
      onClick={prepare}
      target="_blank"
      rel="noopener noreferrer"
      aria-label={label}
      title={label}
      className={toolbarButtonClassName}
    >
      <ExternalLink aria-hidden />
    </a>
  );
}

type FileContentColumnProps = {
  path: string;
  viewMode: FilesTabContentViewMode;
  onChangeViewMode: (viewMode: FilesTabContentViewMode) => void;
};

/** The selected file, and what can be done with it. */
export function FileContentColumn({ path, viewMode, onChangeViewMode }: FileContentColumnProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: content, error, isLoading } = useWorkspaceFileContent(path);
  const download = useDownloadWorkspaceFile();
  const isText = typeof content?.text === "string";
  const isServed = content?.staticUrl?.startsWith("http");
  return (
    <div className="flex min-w-0 flex-1 flex-col">
      <div className="border-border-subtle flex shrink-0 items-center gap-1 border-b px-2 py-1">
        <SegmentedToggle
          value={viewMode}
          options={[
            { value: "rich", label: t(I18nKey.FILES$RICH) },
            { value: "plain", label: t(I18nKey.FILES$PLAIN) },
          ]}
          onChange={onChangeViewMode}
          ariaLabel={t(I18nKey.FILES$RICH)}
          className="me-auto"
        />
        {content && !error && (isServed || isText) && (
          <>
            <ToolbarButton
              label={t(I18nKey.FILES$DOWNLOAD)}
              disabled={download.isPending}
              onClick={() => download.mutate(content)}
            >
              <Download aria-hidden />
            </ToolbarButton>
            {/* A page can be written so that it counts as binary. */}
            {content.kind !== "binary" && (
              <OpenInNewWindow
                // Else React would leave the address of a text to a picture.
                key={String(isText)}
                text={content.text}
                staticUrl={content.staticUrl}
              />
            )}
          </>
        )}
      </div>
      <div className="min-h-0 flex-1">
        {isLoading && <p className="text-muted p-4 text-sm">{t(I18nKey.FILES$LOADING_FILES)}</p>}
        {!isLoading && (error || !content) && (
          <p role="alert" className="text-muted p-4 text-sm wrap-anywhere">
            {error?.message || t(I18nKey.FILES$LOAD_ERROR)}
          </p>
        )}
        {content && !error && <FileContentViewer content={content} viewMode={viewMode} />}
      </div>
    </div>
  );
}
