import { type ComponentProps, createContext, type ReactNode, use } from "react";
import { FileLink } from "#/components/blocks/markdown/file-link.tsx";
import { findLinkedFile } from "#/components/blocks/markdown/find-linked-file.ts";
import type { MarkdownComponents } from "#/components/blocks/markdown/markdown-block.tsx";
import { MarkdownCode } from "#/components/blocks/markdown/markdown-code.tsx";
import { MarkdownLink } from "#/components/blocks/markdown/markdown-link.tsx";
import { openFileInFilesTab } from "#/hooks/client-tools/tavrel-ui.ts";
import { WorkspaceFilesContext } from "#/hooks/workspace-files/workspace-files-context.tsx";
import {
  looksLikeFilePath,
  toWorkspaceRelativePath,
} from "#/utils/conversations/workspace-paths.ts";
import { PathLinksEnabledContext } from "../steps/event-title.tsx";

/** A link can't hold another one. */
const InsideLinkContext = createContext(false);

/** The file of the workspace that a text names, if it does. */
function useNamedFile(text: ReactNode): string | null {
  const files = use(WorkspaceFilesContext);
  const canLink = use(PathLinksEnabledContext) && !use(InsideLinkContext);
  if (!files || !canLink || typeof text !== "string" || !looksLikeFilePath(text)) return null;
  const path = toWorkspaceRelativePath(text, files.workingDir);
  return files.paths.has(path) ? path : null;
}

/** The name of a file in a message. It opens the file. */
function MarkdownFilePathLink({ path, children }: { path: string; children: ReactNode }) {
  return (
    <button
      type="button"
      title={path}
      className="cursor-pointer text-start wrap-anywhere underline-offset-2 hover:underline"
      onClick={(event) => {
        // The message may stand in something that a click opens or closes.
        event.stopPropagation();
        openFileInFilesTab(path);
      }}
    >
      <MarkdownCode>{children}</MarkdownCode>
    </button>
  );
}

function ChatCode({ className, children }: Pick<ComponentProps<"code">, "className" | "children">) {
  const path = useNamedFile(className ? null : children);
  if (path === null) return <MarkdownCode className={className}>{children}</MarkdownCode>;
  return <MarkdownFilePathLink path={path}>{children}</MarkdownFilePathLink>;
}

function ChatStrong({ children }: Pick<ComponentProps<"strong">, "children">) {
  const path = useNamedFile(children);
  if (path === null) return <strong>{children}</strong>;
  return <MarkdownFilePathLink path={path}>{children}</MarkdownFilePathLink>;
}

function ChatLink({ href, children }: Pick<ComponentProps<"a">, "href" | "children">) {
  const canLink = use(PathLinksEnabledContext);
  const text = <InsideLinkContext value>{children}</InsideLinkContext>;
  const path = findLinkedFile(href ?? "");
  if (path === null) return <MarkdownLink href={href}>{text}</MarkdownLink>;
  return canLink ? <FileLink path={path}>{text}</FileLink> : text;
}

/** For what is said in a conversation: the names of its files open them. */
export const CHAT_MARKDOWN_COMPONENTS: MarkdownComponents = {
  code: ChatCode,
  strong: ChatStrong,
  a: ChatLink,
};
