/*
 * Draws a run of diff rows as a CSS grid, and only while the block is near the view; at other
 * times an empty box of the same height holds its place. When the block comes near, the rows ask
 * each text for the lines they need, and every row becomes line numbers and text cells. Changed
 * lines get their sign and colour from the side they are on, and changed words a second colour on
 * top.
 */
import { Fragment, memo, useEffect, useRef, useState } from "react";
import { watchNearView } from "#/components/shared/near-view.ts";
import { PlainText } from "#/components/shared/plain-text.tsx";
import { cn } from "#/utils/cn.ts";
import type { LinePiece } from "./color-lines.ts";
import type { DiffRow } from "./list-diff-parts.ts";
import { type DiffSide, type DiffText, isLongLine } from "./use-diff-text.ts";

/**
 * Gives a block its height before it has ever been drawn: 25 rows start as 450 px.
 */
const LINE_HEIGHT_PX = 18;

const NUMBER_COLUMN = "var(--diff-number-width)";
const TEXT_COLUMN = "minmax(0, 1fr)";

/** Colours alone would tell nothing to who can't see them: elements and signs say the same. */
const CHANGED_ELEMENT = { a: "del", b: "ins" } as const;
const CHANGED_LINE = {
  a: "bg-(--diff-editor-removed-line) before:content-['−'/'']",
  b: "bg-(--diff-editor-inserted-line) before:content-['+'/'']",
};
const CHANGED_WORDS = {
  a: "bg-(--diff-editor-removed-text) forced-colors:underline",
  b: "bg-(--diff-editor-inserted-text) forced-colors:underline",
};
/**
 * An ancestor's data-marking names the side that is being selected. The other side then can't be
 * selected, so a copy holds the lines of one text. An empty value leaves both free.
 */
const NOT_MARKED = {
  a: "group-data-[marking=b]/diff:select-none",
  b: "group-data-[marking=a]/diff:select-none",
};

/** The lines of a text that these rows show, by their numbers. */
function drawSide(rows: readonly DiffRow[], side: DiffSide, text: DiffText) {
  const numbers = rows.flatMap((row) => row[side] ?? []);
  const [first] = numbers;
  if (first === undefined) return new Map<number, LinePiece[]>();
  // Rows leave no line out.
  const drawn = text.drawLines(first, first + numbers.length);
  return new Map(drawn.map((pieces, index) => [first + index, pieces]));
}

function Piece({ piece, changedClassName }: { piece: LinePiece; changedClassName: string }) {
  const { text, className, isChanged } = piece;
  // A very long piece goes out as plain text, without token colours or the mark of a change.
  if (isLongLine(text)) return <PlainText text={text} />;
  if (!className && !isChanged) return text;
  return <span className={cn(className, isChanged && changedClassName)}>{text}</span>;
}

function LineNumber({ line, className }: { line: number | null; className?: string }) {
  return (
    <span
      aria-hidden
      className={cn("text-end text-(--diff-editor-line-number) select-none", className)}
    >
      {line !== null && line + 1}
    </span>
  );
}

type LineProps = { side: DiffSide; pieces: LinePiece[] | undefined; isChanged: boolean };

function Line({ side, pieces, isChanged }: LineProps) {
  // A cell without a line gets no colour and no sign, though its row is changed: it faces a line
  // that the other text alone has.
  const isMarked = pieces && isChanged;
  const Text = isMarked ? CHANGED_ELEMENT[side] : "code";
  return (
    <Text
      data-side={side}
      className={cn(
        "relative ps-[2ch] pe-2 wrap-anywhere whitespace-pre-wrap no-underline before:absolute before:start-[0.5ch]",
        isMarked && CHANGED_LINE[side],
        NOT_MARKED[side],
      )}
    >
      {pieces?.map((piece, place) => (
        <Piece key={place} piece={piece} changedClassName={CHANGED_WORDS[side]} />
      ))}
      {/* An empty line is copied, too. */}
      {pieces && "\n"}
    </Text>
  );
}

type DiffRowsProps = {
  rows: readonly DiffRow[];
  texts: Readonly<Record<DiffSide, DiffText>>;
  /** Those that are shown. */
  sides: readonly DiffSide[];
  /** Both sides share one. */
  isOneColumn: boolean;
};

function DiffRows({ rows, texts, sides, isOneColumn }: DiffRowsProps) {
  const drawn = { a: drawSide(rows, "a", texts.a), b: drawSide(rows, "b", texts.b) };
  return rows.map((row, index) => {
    // No line has the number -1, so a side without a line gets an empty cell. The cell must still
    // be there, or all that follows would slip into the wrong grid column.
    const toLine = (side: DiffSide) => (
      <Line side={side} pieces={drawn[side].get(row[side] ?? -1)} isChanged={row.isChanged} />
    );
    // Only a removed line lacks a number in b. Unchanged lines have both and are drawn from b.
    if (isOneColumn) {
      return (
        <Fragment key={index}>
          <LineNumber line={row.a} />
          <LineNumber line={row.b} />
          {toLine(row.b === null ? "a" : "b")}
        </Fragment>
      );
    }
    return sides.map((side, place) => (
      <Fragment key={`${index}${side}`}>
        <LineNumber
          line={row[side]}
          className={place > 0 ? "border-s border-(--diff-editor-border)" : undefined}
        />
        {toLine(side)}
      </Fragment>
    ));
  });
}

/** Some rows of a comparison. They exist only while they are near the view. */
export const DiffBlock = memo(function DiffBlock(props: DiffRowsProps) {
  const ref = useRef<HTMLDivElement>(null);
  const [isNear, setIsNear] = useState(false);
  const [height, setHeight] = useState(props.rows.length * LINE_HEIGHT_PX);
  useEffect(() => {
    const block = ref.current;
    if (!block) return;
    return watchNearView(block, {
      onNear: () => setIsNear(true),
      onFar() {
        // What the user has marked must stay until he copies it.
        if (!block.firstChild || getSelection()?.containsNode(block, true)) return;
        // Lines that wrap are higher than the first guess. Measured before the rows go, the height
        // keeps the scroll position from jumping.
        setHeight(block.offsetHeight);
        setIsNear(false);
      },
    });
  }, []);
  // The columns must match the cells of a row: number, number and text in one column, otherwise a
  // number and a text for each side.
  const columns = props.isOneColumn
    ? `${NUMBER_COLUMN} ${NUMBER_COLUMN} ${TEXT_COLUMN}`
    : `repeat(${props.sides.length}, ${NUMBER_COLUMN} ${TEXT_COLUMN})`;
  return (
    <div
      ref={ref}
      className="grid"
      style={{ gridTemplateColumns: columns, height: isNear ? undefined : height }}
    >
      {isNear && <DiffRows {...props} />}
    </div>
  );
});
