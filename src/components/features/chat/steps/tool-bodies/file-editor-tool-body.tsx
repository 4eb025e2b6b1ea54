/*
 * Shows what a file edit will do or has done. The call or, once it exists, the result is reduced
 * to one Content value, which is a text, an error or a pair of texts to compare. The component
 * then picks the view by which keys that value has. New Markdown files are shown as a preview, and
 * the rest under a chip with the file's path.
 */
import type { ToolRecord } from "@velquin/agent-server-client";
import { use } from "react";
import { PathLinksEnabledContext } from "../event-title.tsx";
import { getLanguageFromPath } from "../language-from-path.ts";
import { joinTextParts, readText } from "#/utils/conversations/tool-record.ts";
import { openFileInFilesTab } from "#/hooks/client-tools/tavrel-ui.ts";
import { isMarkdownPath } from "#/utils/conversations/workspace-paths.ts";
import { FilePathChip } from "./file-path-chip.tsx";
import { InlineDiff } from "./inline-diff.tsx";
import { MarkdownFilePreview } from "./markdown-file-preview.tsx";
import type { ToolBodyProps } from "./tool-body-props.ts";
import { ToolCodeBlock } from "./tool-code-block.tsx";

/**
 * The keys tell the variants apart: the component tests for "text", "error" or "newText", so these
 * names must not overlap between variants.
 */
type Content = { text: string } | { error: string } | { oldText: string; newText: string };

function getResultContent(result: ToolRecord): Content {
  const { error, old_content: oldText, new_content: newText, output, content } = result;
  // An error hides the rest of the result, even when contents came with it.
  if (readText(error)) return { error: readText(error) };
  // A file may be written anew as it was.
  const hasChanged = typeof oldText === "string" && oldText !== newText;
  // Both sides must be strings. A result without old content, or one whose contents are equal,
  // goes on to be shown as plain text.
  if (hasChanged && typeof newText === "string") return { oldText, newText };
  return { text: readText(newText) || readText(output) || joinTextParts(content) };
}

/** What is about to be written. */
function getCallContent({ command, file_text, old_str, new_str }: ToolRecord): Content {
  if (command === "create") return { text: readText(file_text) };
  const isEdit = command === "str_replace" || command === "insert";
  // A `view`, or an edit without a new text, has nothing to show before its result, so it gives an
  // empty text.
  if (!isEdit || typeof new_str !== "string") return { text: "" };
  return { oldText: readText(old_str), newText: new_str };
}

function getLineRange(call: ToolRecord | undefined): string | undefined {
  const range = call?.view_range;
  // Only a pair of numbers makes a range: [10, 20] gives "10-20", and a list of one or three gives
  // none.
  if (!Array.isArray(range) || range.length !== 2) return undefined;
  return range.every((line) => typeof line === "number") ? range.join("-") : undefined;
}

export function FileEditorToolBody({ action, observation }: ToolBodyProps) {
  const areLinksEnabled = use(PathLinksEnabledContext);
  const call = action?.action;
  const result = observation?.observation;
  const path = readText(result?.path) || readText(call?.path);
  const command = readText(result?.command) || readText(call?.command);
  // The result replaces the call entirely, since it tells what happened and not just what was
  // asked for. With neither there is nothing to render.
  const content = result ? getResultContent(result) : call && getCallContent(call);
  if (!content) return null;

  // An empty file, an error or a diff does not qualify and falls through to the general layout.
  // The button to open the file needs a result, because before that the file may not have been
  // written.
  if ("text" in content && content.text && command === "create" && isMarkdownPath(path)) {
    return (
      <MarkdownFilePreview
        content={content.text}
        path={path}
        onView={areLinksEnabled && result ? () => openFileInFilesTab(path) : undefined}
      />
    );
  }
  return (
    <div className="flex flex-col gap-2">
      {path && (
        <FilePathChip path={path} range={command === "view" ? getLineRange(call) : undefined} />
      )}
      {"error" in content && (
        <p className="text-danger text-xs wrap-anywhere whitespace-pre-wrap">{content.error}</p>
      )}
      {"newText" in content && <InlineDiff {...content} />}
      {"text" in content && (
        <ToolCodeBlock code={content.text} language={getLanguageFromPath(path)} />
      )}
    </div>
  );
}
