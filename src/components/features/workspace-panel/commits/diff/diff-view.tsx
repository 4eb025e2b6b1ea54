import {
  type CSSProperties,
  type PointerEvent,
  type RefObject,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { detectSourceLanguage } from "#/components/shared/source-language.ts";
import { useColorTheme } from "#/hooks/page/use-color-theme.ts";
import type { Comparison } from "./compare-texts.ts";
import { DIFF_EDITOR_THEME_BY_COLOR_THEME } from "./diff-editor-themes.ts";
import { DiffBlock } from "./diff-block.tsx";
import { listDiffParts } from "./list-diff-parts.ts";
import { type DiffSide, useDiffText } from "./use-diff-text.ts";

/** Below this, two columns would break most lines of code. */
const MIN_TWO_COLUMNS_PX = 900;

function useIsNarrow(ref: RefObject<HTMLElement | null>): boolean {
  const [isNarrow, setIsNarrow] = useState(false);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const measure = () => setIsNarrow(element.clientWidth < MIN_TWO_COLUMNS_PX);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [ref]);
  return isNarrow;
}

type DiffViewProps = {
  /** Its name tells the language. */
  file: string;
  original: string;
  modified: string;
  comparison: Comparison;
  /** The columns that there are. A single one has no folds. */
  sides: readonly DiffSide[];
};

/** As high as its text, up to a limit. At the end of the text the wheel moves the panel on. */
export function DiffView({ file, original, modified, comparison, sides }: DiffViewProps) {
  const colors = DIFF_EDITOR_THEME_BY_COLOR_THEME[useColorTheme()];
  const frameRef = useRef<HTMLDivElement>(null);
  const language = detectSourceLanguage(file);
  const getLanguage = (side: DiffSide) => (sides.includes(side) ? language : undefined);
  const a = useDiffText(original, getLanguage("a"), comparison.removedWords);
  const b = useDiffText(modified, getLanguage("b"), comparison.insertedWords);
  const texts = useMemo(() => ({ a, b }), [a, b]);

  const [openFolds, setOpenFolds] = useState<ReadonlySet<number>>(new Set());
  const isComparison = sides.length > 1;
  const isOneColumn = useIsNarrow(frameRef) && isComparison;
  const parts = useMemo(
    () =>
      listDiffParts({
        changes: comparison.changes,
        lineCountA: a.lines.length,
        openFolds: isComparison ? openFolds : undefined,
        isOneColumn,
      }),
    [comparison, a.lines, isComparison, openFolds, isOneColumn],
  );
  const digits = String(Math.max(a.lines.length, b.lines.length)).length;

  function unfold(firstLine: number): void {
    setOpenFolds(new Set(openFolds).add(firstLine));
    const frame = frameRef.current;
    if (!frame) return;
    // The button goes, and the keys would lead nowhere.
    frame.focus({ preventScroll: true });
    // The browser might keep what follows in its place, with the new lines out of sight above it.
    const { scrollTop } = frame;
    requestAnimationFrame(() => frame.scrollTo({ top: scrollTop, behavior: "instant" }));
  }
  /** Who marks lines with the pointer means those of one text. */
  function chooseSide({ target, currentTarget }: PointerEvent<HTMLElement>): void {
    const side = (target as Element).closest<HTMLElement>("[data-side]")?.dataset.side;
    currentTarget.dataset.marking = isOneColumn ? "" : (side ?? "");
  }

  return (
    <div
      ref={frameRef}
      tabIndex={0}
      dir="ltr"
      onPointerDown={chooseSide}
      className="group/diff max-h-150 overflow-auto bg-(--diff-editor-background) pb-5 font-mono text-xs/4.5 text-(--diff-editor-text) -outline-offset-2 selection:bg-(--diff-editor-selection)"
      style={{ ...colors, "--diff-number-width": `${digits + 1}ch` } as CSSProperties}
    >
      {parts.map((part) =>
        part.kind === "rows" ? (
          <DiffBlock
            key={`${part.rows[0]?.a}-${part.rows[0]?.b}`}
            rows={part.rows}
            texts={texts}
            sides={sides}
            isOneColumn={isOneColumn}
          />
        ) : (
          <button
            key={`fold-${part.firstLine}`}
            type="button"
            onClick={() => unfold(part.firstLine)}
            className="w-full cursor-pointer bg-(--diff-editor-current-line) px-3 py-1 text-start text-(--diff-editor-line-number) -outline-offset-2 select-none hover:text-(--diff-editor-active-line-number)"
          >
            ⋯ {part.lineCount} unchanged lines ⋯
          </button>
        ),
      )}
    </div>
  );
}
