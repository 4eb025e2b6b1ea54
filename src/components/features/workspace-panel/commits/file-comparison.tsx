/*
 * Chooses how the content of a changed file is shown, from its status, the chosen mode and its
 * name. Both texts get uniform line breaks first, then go to a comparison, a single text or
 * rendered Markdown. Without a diff there is only a notice.
 */
import { useTranslation } from "react-i18next";
import type { GitFileDiff } from "#/api/git/agent-server-git-service.ts";
import { WorkspaceMarkdown } from "#/components/blocks/markdown/workspace-markdown.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { GitChange } from "#/types/git-change.ts";

export type DiffViewMode = "old" | "diff" | "new";

/**
 * The dynamic imports keep the text components out of what this module loads at its start.
 */
const TextComparison = createLaterComponent(
  async () => (await import("./diff/text-comparison.tsx")).TextComparison,
);
const SingleText = createLaterComponent(
  async () => (await import("./diff/single-text.tsx")).SingleText,
);

/**
 * "\r\n" must count as one break: "a\r\nb\rc" becomes "a\nb\nc". Files that differ only in their
 * breaks therefore show no difference.
 */
const unifyBreaks = (text: string) => text.replace(/\r\n?/g, "\n");

type FileComparisonProps = {
  file: string;
  status: GitChange["status"];
  /** Null when the file is no text. */
  diff: GitFileDiff | null;
  mode: DiffViewMode;
};

export function FileComparison({ file, status, diff, mode }: FileComparisonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (!diff) {
    return <p className="text-muted p-4 text-sm">{t(I18nKey.FILES$BINARY_FALLBACK)}</p>;
  }
  const original = unifyBreaks(diff.original);
  const modified = unifyBreaks(diff.modified);
  if (mode === "diff") {
    // An added or deleted file has only one side worth showing, so it is coloured as a whole
    // instead of compared.
    if (status === "A") return <SingleText file={file} text={modified} change="inserted" />;
    if (status === "D") return <SingleText file={file} text={original} change="removed" />;
    return <TextComparison file={file} original={original} modified={modified} />;
  }
  const text = mode === "old" ? original : modified;
  // Markdown is rendered only in the modes "old" and "new"; a diff of it shows its source. The
  // ending counts in any case, as in "README.MD".
  if (!/\.md$/i.test(file)) return <SingleText file={file} text={text} />;
  return (
    <div className="max-h-150 overflow-auto p-4 text-sm">
      <WorkspaceMarkdown path={file} text={text} />
    </div>
  );
}
