/*
 * Draws one row of a list of changed files, with a panel below that holds the content. The parent
 * owns whether the row is expanded; the row itself keeps only the view mode. Expanding enables the
 * query for the diff, whose progress shows in the status mark and whose result or error shows in
 * the panel. A file deleted in the working tree is never asked for and gets a notice instead.
 */
import {
  ChevronDown,
  ChevronRight,
  FileClock,
  FileDiff,
  FileText,
  type LucideIcon,
} from "lucide-react";
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import type { GitWorkspace } from "#/hooks/git/use-git-workspace.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { GitChange } from "#/types/git-change.ts";
import { cn } from "#/utils/cn.ts";
import { getChangedFile } from "#/utils/git/get-changed-file.ts";
import { UnreadableText } from "../unreadable-text.tsx";
import { AccordionPanel } from "./accordion-panel.tsx";
import { FileComparison, type DiffViewMode } from "./file-comparison.tsx";
import { StatusMark } from "./status-mark.tsx";
import { useFileDiff } from "./use-file-diff.ts";

/**
 * The order here is the order of the buttons.
 */
const DIFF_VIEW_MODES: { mode: DiffViewMode; label: I18nKey; Icon: LucideIcon }[] = [
  { mode: "old", label: I18nKey.DIFF_VIEWER$VIEW_MODE_OLD, Icon: FileClock },
  { mode: "diff", label: I18nKey.FILES$DIFF_VIEW, Icon: FileDiff },
  { mode: "new", label: I18nKey.DIFF_VIEWER$VIEW_MODE_NEW, Icon: FileText },
];

const iconButtonClassName =
  "text-muted hover:text-contrast hover:bg-contrast/10 flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md";

type FileDiffViewerProps = {
  workspace: GitWorkspace;
  change: GitChange;
  /**
   * Without it the row is about changes that are not committed yet.
   */
  commit?: string;
  isExpanded: boolean;
  onToggle: () => void;
};

/** A changed file, which unfolds into what changed in it. */
export function FileDiffViewer({
  workspace,
  change,
  commit,
  isExpanded,
  onToggle,
}: FileDiffViewerProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const panelId = useId();
  // This state lives outside the panel, so the chosen mode outlasts folding the row and opening it
  // again.
  const [mode, setMode] = useState<DiffViewMode>("diff");
  const { status } = change;
  const file = getChangedFile(change);
  // Nothing is left of it to read, unlike in a commit.
  const isGone = status === "D" && !commit;
  // While the row is folded the query is disabled, so a long list doesn't load every diff at once.
  // The value undefined means that nothing has arrived, whereas null is an answer: the file is no
  // text. That is why the panel compares with undefined instead of testing for a falsy value.
  const {
    data: diff,
    isFetching,
    error,
  } = useFileDiff(workspace, {
    file,
    commit,
    isEnabled: isExpanded && !isGone,
  });
  // For "src/app/main.ts" the last slash is at 7, so the name starts at 8 and the folder part
  // keeps its slash. Without a slash, -1 + 1 gives 0: the folder part is empty and the whole path
  // is the name.
  const nameStart = file.lastIndexOf("/") + 1;
  const Chevron = isExpanded ? ChevronDown : ChevronRight;

  // The last button has no handler of its own: its click, also one from the keyboard, bubbles up
  // to the row and toggles once. A handler on the button as well would toggle twice and change
  // nothing. The mode buttons sit in an element that stops their clicks, or choosing a mode would
  // fold the row. While folded they are invisible rather than removed, which keeps their space and
  // takes them out of the tab order. Deleted files have none, so their mode stays "diff".
  return (
    <li data-testid="changed-file">
      {/* For the pointer the whole row does what its last button does. */}
      <div
        onClick={onToggle}
        className="hover:bg-interactive-hover-low flex h-10 cursor-pointer items-center gap-2 ps-3 pe-2 text-sm"
      >
        <StatusMark status={status} isLoading={isFetching} />
        <span id={`${panelId}-file`} className="flex min-w-0 flex-1 font-semibold" title={file}>
          <span dir="ltr" className="flex max-w-full">
            {/* The name is worth more than the way to it. */}
            <span className="text-text-secondary min-w-0 truncate">
              <RevealedText>{file.slice(0, nameStart)}</RevealedText>
            </span>
            <span className="max-w-full shrink-0 truncate">
              <RevealedText>{file.slice(nameStart)}</RevealedText>
            </span>
          </span>
        </span>
        {status !== "D" && (
          <div
            onClick={(event) => event.stopPropagation()}
            className={cn("flex shrink-0", !isExpanded && "invisible")}
          >
            {DIFF_VIEW_MODES.map(({ mode: option, label, Icon }) => (
              <button
                key={option}
                type="button"
                title={t(label)}
                aria-label={t(label)}
                aria-pressed={option === mode}
                onClick={() => setMode(option)}
                className={cn(
                  iconButtonClassName,
                  option === mode && "bg-contrast/10 text-contrast",
                )}
              >
                <Icon className="size-4" aria-hidden />
              </button>
            ))}
          </div>
        )}
        <button
          type="button"
          aria-label={t(isExpanded ? I18nKey.BUTTON$COLLAPSE : I18nKey.BUTTON$EXPAND)}
          aria-expanded={isExpanded}
          aria-controls={panelId}
          aria-describedby={`${panelId}-file`}
          className={iconButtonClassName}
        >
          <Chevron className="size-4 rtl:-scale-x-100" aria-hidden />
        </button>
      </div>
      <AccordionPanel id={panelId} isOpen={isExpanded}>
        {error && (
          <p className="text-muted p-4 text-sm">
            <UnreadableText error={error} />
          </p>
        )}
        {isGone ? (
          <p className="text-muted p-4 text-sm">{t(I18nKey.DIFF_VIEWER$FILE_DELETED)}</p>
        ) : (
          diff !== undefined && (
            <FileComparison file={file} status={status} diff={diff} mode={mode} />
          )
        )}
      </AccordionPanel>
    </li>
  );
}
