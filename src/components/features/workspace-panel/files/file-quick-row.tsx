/*
 * Renders the row of opened files with a toggle for the tree in front and the caller's actions
 * behind. The row keeps no list of its own: paths and selection come in as props, and selecting or
 * closing is reported through callbacks. Keyboard handling lives in the row, not in the single
 * file, because moving the focus needs the neighbours. It finds them by element ids made from
 * their positions.
 */
import { PanelLeftClose, PanelLeftOpen } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef } from "react";
import { useTranslation } from "react-i18next";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { findNextTab } from "#/utils/browser/find-next-tab.ts";
import { cn } from "#/utils/cn.ts";
import { ToolbarButton } from "./toolbar-button.tsx";

type FileQuickRowProps = {
  openPaths: readonly string[];
  selectedPath: string | null;
  onSelectFile: (path: string) => void;
  onCloseFile: (path: string) => void;
  isTreeVisible: boolean;
  onToggleTree: () => void;
  /** Stand at the end of the row. */
  actions: ReactNode;
};

/**
 * The close button shares isReachable with the tab, so the Tab key stops at both buttons of one
 * file and passes over those of the others.
 */
type OpenFileProps = {
  id: string;
  path: string;
  isSelected: boolean;
  /** The Tab key reaches one file, from which the arrow keys lead on. */
  isReachable: boolean;
  onKeyDown: (event: KeyboardEvent) => void;
  onSelect: () => void;
  onClose: () => void;
};

function OpenFile({
  id,
  path,
  isSelected,
  isReachable,
  onKeyDown,
  onSelect,
  onClose,
}: OpenFileProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const ref = useRef<HTMLDivElement>(null);
  // Brings a file into view when it becomes selected, for example from the tree while its tab is
  // scrolled out of the row. With "nearest" a tab that is already visible doesn't move.
  useEffect(() => {
    if (isSelected) ref.current?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [isSelected]);
  return (
    <div
      ref={ref}
      className={cn(
        "group/file text-muted hover:text-contrast flex max-w-40 shrink-0 items-center border-b-2 border-transparent ps-2 text-xs",
        isSelected && "border-contrast text-contrast",
      )}
    >
      <button
        id={id}
        type="button"
        role="tab"
        aria-selected={isSelected}
        tabIndex={isReachable ? 0 : -1}
        title={path}
        onKeyDown={onKeyDown}
        onClick={onSelect}
        className="h-full cursor-pointer truncate -outline-offset-2"
      >
        <bdi>
          <RevealedText>{path.split("/").at(-1) || path}</RevealedText>
        </bdi>
      </button>
      <button
        type="button"
        aria-label={t(I18nKey.FILES$CLOSE_TAB, { path })}
        tabIndex={isReachable ? 0 : -1}
        onClick={onClose}
        className="hover:bg-interactive-hover flex size-5 shrink-0 cursor-pointer items-center justify-center rounded group-focus-within/file:opacity-100 group-hover/file:opacity-100 md:opacity-0 pointer-coarse:opacity-100"
      >
        <SvgXMark aria-hidden className="size-3" />
      </button>
    </div>
  );
}

/** The files that the user has opened, like the tabs of an editor. */
export function FileQuickRow({
  openPaths,
  selectedPath,
  onSelectFile,
  onCloseFile,
  isTreeVisible,
  onToggleTree,
  actions,
}: FileQuickRowProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const id = useId();
  // The tab's id, the list's aria-owns and the focus handling all have to build ids through this
  // function, or they would no longer point to the same element.
  const toId = (index: number) => `${id}-${index}`;
  // With no selection, or one that isn't among the open files, indexOf gives -1 and the first file
  // is made reachable. Without that the Tab key would skip all the files.
  const reachableIndex = Math.max(openPaths.indexOf(selectedPath ?? ""), 0);

  // Moves the focus without selecting: a focused file is opened by clicking it or pressing Enter
  // or Space.
  function handleKey(event: KeyboardEvent, index: number): void {
    const count = openPaths.length;
    const isDelete = event.key === "Delete";
    // Delete passes the focus to the following file, or from the last one to the one before. Of
    // three files, index 0 leads to 1, and index 2 to 1.
    const neighbour = index === count - 1 ? index - 1 : index + 1;
    const isRightToLeft = i18n.dir(i18n.language) === "rtl";
    const next = isDelete ? neighbour : findNextTab(event.key, { index, count, isRightToLeft });
    // Keys that lead to no tab keep what the browser does with them.
    if (next === null) return;
    event.preventDefault();
    // Focus has to move before the file is closed, while the ids still match the old positions.
    // Elements are keyed by path, so the neighbour keeps its element, and with it the focus, when
    // its index shifts.
    document.getElementById(toId(next))?.focus();
    if (isDelete) onCloseFile(openPaths[index] ?? "");
  }

  return (
    <div className="border-border-subtle flex min-h-8.5 shrink-0 items-center gap-1 border-b px-1">
      <ToolbarButton
        label={t(isTreeVisible ? I18nKey.FILES$HIDE_FILE_TREE : I18nKey.FILES$SHOW_FILE_TREE)}
        aria-pressed={isTreeVisible}
        onClick={onToggleTree}
      >
        {isTreeVisible ? <PanelLeftClose aria-hidden /> : <PanelLeftOpen aria-hidden />}
      </ToolbarButton>
      <div className="flex min-w-0 flex-1 [scrollbar-width:none] self-stretch overflow-x-auto">
        {openPaths.length > 0 && (
          // The tabs stand beside it, since a list of tabs may not hold the buttons that close them.
          <div
            role="tablist"
            aria-label={t(I18nKey.COMMON$FILES)}
            aria-owns={openPaths.map((_, index) => toId(index)).join(" ")}
          />
        )}
        {openPaths.map((path, index) => (
          <OpenFile
            key={path}
            id={toId(index)}
            path={path}
            isSelected={path === selectedPath}
            isReachable={index === reachableIndex}
            onKeyDown={(event) => handleKey(event, index)}
            onSelect={() => onSelectFile(path)}
            onClose={() => onCloseFile(path)}
          />
        ))}
      </div>
      {actions}
    </div>
  );
}
