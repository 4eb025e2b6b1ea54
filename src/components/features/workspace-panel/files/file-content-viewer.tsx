/*
 * Picks the presentation for a loaded file. In rich mode, images with an address are shown as
 * pictures, HTML goes to a framed preview and Markdown is rendered. Other text becomes highlighted
 * source, and what has no text to show ends at the unsupported notice.
 */
import { useState } from "react";
import type { WorkspaceFileContent } from "#/api/workspace-files/workspace-file-content.ts";
import { WorkspaceMarkdown } from "#/components/blocks/markdown/workspace-markdown.tsx";
import { HighlightedSourceView } from "#/components/shared/highlighted-source-view.tsx";
import type { FilesTabContentViewMode } from "#/utils/conversations/conversation-local-storage.ts";
import { isMarkdownPath } from "#/utils/conversations/workspace-paths.ts";
import { HtmlPreview } from "./html-preview.tsx";
import { UnsupportedFilePreview } from "./unsupported-file-preview.tsx";

function ImagePreview({ path, address }: { path: string; address: string }) {
  // Holds the address that failed rather than a flag, so a new address gets its own attempt
  // without any reset.
  const [failedAddress, setFailedAddress] = useState<string | null>(null);
  if (failedAddress === address) return <UnsupportedFilePreview path={path} />;
  return (
    <div className="flex h-full items-center justify-center p-4">
      <img
        src={address}
        alt={path}
        onError={() => setFailedAddress(address)}
        className="max-h-full max-w-full object-contain"
      />
    </div>
  );
}

type FileContentViewerProps = { content: WorkspaceFileContent; viewMode: FilesTabContentViewMode };

export function FileContentViewer({ content, viewMode }: FileContentViewerProps) {
  const { path, kind, mimeType, text, staticUrl } = content;
  // In plain mode an image skips this branch and, not being of kind "text", gets the unsupported
  // notice.
  if (viewMode === "rich" && staticUrl && kind === "image") {
    return <ImagePreview path={path} address={staticUrl} />;
  }
  // A PDF, too: browsers run its scripts, and no sandbox may hold it. In a frame it would speak for us.
  if (kind !== "text" || text === null) return <UnsupportedFilePreview path={path} />;
  if (viewMode === "rich") {
    if (mimeType === "text/html") {
      return <HtmlPreview path={path} html={text} address={staticUrl} />;
    }
    if (isMarkdownPath(path)) {
      return (
        <div tabIndex={0} className="h-full overflow-auto p-4 text-sm -outline-offset-2">
          <WorkspaceMarkdown path={path} text={text} />
        </div>
      );
    }
  }
  // Reached by text in plain mode, and in rich mode by text that is neither HTML nor Markdown.
  return <HighlightedSourceView path={path} text={text} mimeType={mimeType} />;
}
