/*
 * Renders a Markdown file so that links and pictures pointing to workspace files are resolved from
 * the folder of that file. The folder travels down through a context, because the renderer creates
 * the link and picture components itself. Each of them asks for a workspace path and falls back to
 * the ordinary Markdown component when there is none.
 */
import { type ComponentProps, createContext, use } from "react";
import { useWorkspaceFileContent } from "#/hooks/workspace-files/use-workspace-file-content.ts";
import { FileLink } from "./file-link.tsx";
import { findLinkedFile } from "./find-linked-file.ts";
import type { MarkdownComponents } from "./markdown-block.tsx";
import { MarkdownImage } from "./markdown-image.tsx";
import { MarkdownLink } from "./markdown-link.tsx";
import { MarkdownRenderer } from "./markdown-renderer.tsx";

/**
 * An empty string stands for the top folder, the same value that a file without a slash in its
 * path gets.
 */
const FolderContext = createContext("");

/** Seen from the workspace, as its own files see it. */
function useLinkedFile(address: string | undefined): string | null {
  // The path loses its leading slash. An empty path counts as no file, so callers need to test for
  // null only.
  return findLinkedFile(address ?? "", use(FolderContext))?.replace(/^\//, "") || null;
}

function WorkspaceLink({ href, children }: Pick<ComponentProps<"a">, "href" | "children">) {
  const path = useLinkedFile(href);
  if (path === null) return <MarkdownLink href={href}>{children}</MarkdownLink>;
  return <FileLink path={path}>{children}</FileLink>;
}

/**
 * A component of its own, so that the content hook runs only for pictures that have a workspace
 * path.
 */
function ServedPicture({ path, ...attributes }: ComponentProps<"img"> & { path: string }) {
  const { data } = useWorkspaceFileContent(path);
  // Until the content is there, or if it is no image, `src` is left out rather than set to the
  // unresolved address.
  return <img {...attributes} src={(data?.kind === "image" && data.staticUrl) || undefined} />;
}

function WorkspacePicture(attributes: ComponentProps<"img">) {
  const path = useLinkedFile(attributes.src);
  if (path === null) return <MarkdownImage {...attributes} />;
  return <ServedPicture {...attributes} path={path} />;
}

/**
 * Defined once outside the component, so the renderer gets the same component types on each
 * render.
 */
const COMPONENTS: MarkdownComponents = { a: WorkspaceLink, img: WorkspacePicture };

/** A Markdown file of the workspace, with the pictures that lie there. Its links open other files. */
export function WorkspaceMarkdown({ path, text }: { path: string; text: string }) {
  // "docs/a.md" gives "docs". For "a.md" `lastIndexOf` returns -1, which `Math.max` raises to 0;
  // otherwise the slice would keep "a.m".
  return (
    <FolderContext value={path.slice(0, Math.max(path.lastIndexOf("/"), 0))}>
      <MarkdownRenderer content={text} components={COMPONENTS} includeStandard includeHeadings />
    </FolderContext>
  );
}
