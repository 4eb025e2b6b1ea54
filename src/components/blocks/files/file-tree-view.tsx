/*
 * Shows a list of file paths as a folding tree that mouse and keyboard can use. The paths become a
 * tree, and the tree with the set of open directories becomes a flat list of visible rows. The
 * virtualizer, the element ids and the key handling all count by the index in that list. Focus
 * stays on the container, which names the active row through aria-activedescendant, while the
 * selected file is the caller's to keep.
 */
import { useVirtualizer } from "@tanstack/react-virtual";
import { ChevronRight } from "lucide-react";
import { type KeyboardEvent, useEffect, useId, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgFile } from "#/icons/file.tsx";
import { SvgFolder } from "#/icons/folder.tsx";
import { cn } from "#/utils/cn.ts";
import { toggleSetMember } from "#/utils/data/toggle-set-member.ts";
import { buildFileTree, type FileTreeRow, listRows } from "./file-tree.ts";
import { useOpenDirectories } from "./use-open-directories.ts";

/**
 * Serves both as the virtualizer's estimate and as the drawn height. Rows are not measured, so the
 * two must agree or rows would overlap or leave gaps.
 */
const ROW_HEIGHT = 26;
const INDENT = 8;
const INDENT_PER_LEVEL = 12;
/** Files have no chevron. */
const FILE_INDENT = 16;

type FileTreeViewProps = {
  /** Of whatever the files belong to. */
  treeId: string;
  /** Relative to one folder. */
  paths: readonly string[];
  selectedPath: string | null;
  onSelectFile: (path: string) => void;
};

export function FileTreeView({ treeId, paths, selectedPath, onSelectFile }: FileTreeViewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const id = useId();
  const scrollRef = useRef<HTMLDivElement>(null);
  const { openDirectories, setOpenDirectories } = useOpenDirectories(treeId, selectedPath);
  /** The row that the keys are for. */
  const [activePath, setActivePath] = useState<string | null>(null);

  const root = useMemo(() => buildFileTree(paths), [paths]);
  // Opening or closing a directory changes the indices of the rows after it, which is why the
  // active row is remembered by path.
  const rows = useMemo(() => listRows(root, openDirectories), [root, openDirectories]);
  // Everything that is drawn with its functions is drawn here.
  // oxlint-disable-next-line react/incompatible-library
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollRef.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 10,
  });
  // Back in the tree, the user finds the file that he has been reading.
  const hasRows = rows.length > 0;
  // Runs on mount and when the list goes from empty to filled or back. A later change of
  // selectedPath doesn't scroll, and a file inside a closed directory isn't found.
  useEffect(() => {
    const index = rows.findIndex(({ node }) => node.path === selectedPath);
    if (index !== -1) virtualizer.scrollToIndex(index);
    // oxlint-disable-next-line react/exhaustive-deps -- later he scrolls himself
  }, [hasRows]);
  if (!hasRows) {
    return <p className="text-muted p-3 text-xs">{t(I18nKey.FILES$NO_FILES)}</p>;
  }

  // Until a key or click has set an active row, the selected file counts as one. If its directory
  // is closed, findIndex gives -1 and the first row takes over.
  const found = rows.findIndex(({ node }) => node.path === (activePath ?? selectedPath));
  const activeIndex = Math.max(found, 0);

  const toggle = (path: string) => setOpenDirectories(toggleSetMember(openDirectories, path));
  // A click comes through here too, so the arrow keys go on from the row that was clicked.
  function activate({ node }: FileTreeRow): void {
    setActivePath(node.path);
    if (node.isDirectory) toggle(node.path);
    else onSelectFile(node.path);
  }
  // Out of range ends at the nearest row: with 10 rows, 10 becomes 9 and -1 becomes 0.
  function moveTo(index: number): void {
    const row = rows[Math.min(Math.max(index, 0), rows.length - 1)];
    if (!row) return;
    setActivePath(row.node.path);
    // Rows far outside the view are not in the page, so the active one must be scrolled in for
    // aria-activedescendant to find its element.
    virtualizer.scrollToIndex(rows.indexOf(row));
  }
  function handleKey(event: KeyboardEvent): void {
    const row = rows[activeIndex];
    // Combinations with these keys are left to the browser. Shift is not among them, so it changes
    // nothing.
    if (!row || event.altKey || event.ctrlKey || event.metaKey) return;
    const { node, level, isOpen } = row;
    const actions: Record<string, () => void> = {
      ArrowDown: () => moveTo(activeIndex + 1),
      ArrowUp: () => moveTo(activeIndex - 1),
      Home: () => moveTo(0),
      End: () => moveTo(rows.length - 1),
      Enter: () => activate(row),
      " ": () => activate(row),
      // On a closed directory the first press opens it and the next one steps to the row below. On
      // a file nothing moves.
      ArrowRight() {
        if (isOpen) moveTo(activeIndex + 1);
        else if (node.isDirectory) toggle(node.path);
      },
      ArrowLeft() {
        // The nearest earlier row with a lower level is the parent. With levels 0, 1, 2, 2 and the
        // last row active, index 2 is passed over and index 1 chosen. Without a parent the -1
        // leads to the first row.
        if (isOpen) toggle(node.path);
        else moveTo(rows.findLastIndex((one, index) => index < activeIndex && one.level < level));
      },
    };
    const action = actions[event.key];
    if (!action) return;
    // Otherwise the arrows, Home, End and the space bar would scroll the container as well.
    event.preventDefault();
    action();
  }

  return (
    <div
      ref={scrollRef}
      role="tree"
      aria-label={t(I18nKey.COMMON$FILES)}
      aria-activedescendant={`${id}-${activeIndex}`}
      tabIndex={0}
      onKeyDown={handleKey}
      className="group/tree h-full overflow-auto py-1 -outline-offset-2"
    >
      <div role="presentation" className="relative" style={{ height: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(({ index, start }) => {
          const row = rows[index];
          if (!row) return null;
          const { node, level, isOpen } = row;
          // A directory at level 0 begins at 8 pixels and a file beside it at 24; a file at level
          // 2 begins at 8 + 24 + 16 = 48. The extra 16 stand for the chevron and its gap, so that
          // the icons of one level line up.
          const indent = INDENT + level * INDENT_PER_LEVEL + (node.isDirectory ? 0 : FILE_INDENT);
          return (
            <div
              key={node.path}
              id={`${id}-${index}`}
              role="treeitem"
              aria-level={level + 1}
              aria-expanded={node.isDirectory ? isOpen : undefined}
              aria-selected={node.path === selectedPath}
              title={node.path}
              onClick={() => activate(row)}
              className={cn(
                "text-text-secondary hover:text-contrast hover:bg-interactive-hover absolute inset-x-0 flex cursor-pointer items-center gap-1.5 pe-2 text-xs",
                node.path === selectedPath && "bg-interactive-hover text-contrast",
                index === activeIndex &&
                  "group-focus-visible/tree:ring-contrast/40 group-focus-visible/tree:ring-1 group-focus-visible/tree:ring-inset",
              )}
              style={{ height: ROW_HEIGHT, top: start, paddingInlineStart: indent }}
            >
              {node.isDirectory && (
                <ChevronRight
                  aria-hidden
                  className={cn("-me-1 size-3.5 shrink-0", isOpen ? "rotate-90" : "rtl:rotate-180")}
                />
              )}
              {node.isDirectory ? (
                <SvgFolder aria-hidden className="size-3.5 shrink-0" />
              ) : (
                <SvgFile aria-hidden className="size-3.5 shrink-0" />
              )}
              <bdi className="truncate">
                <RevealedText>{node.name}</RevealedText>
              </bdi>
            </div>
          );
        })}
      </div>
    </div>
  );
}
