/*
 * Renders Markdown tables: the cells bring their own padding and inner lines, while the table
 * around them draws the outer frame and scrolls sideways when it is too wide.
 */
import type { ComponentProps } from "react";
import { HorizontalScrollFade } from "#/components/shared/horizontal-scroll-fade.tsx";

/**
 * A cell draws only its end and bottom lines, so neighbours never double them. The last cell of a
 * row drops its end line and the table drops the bottom lines of the last body row, because the
 * rounded frame already stands there.
 */
const CELL_CLASS =
  "max-w-md border-e border-b border-border px-3 py-2 wrap-break-word last:border-e-0";

type CellProps = Pick<ComponentProps<"td">, "children" | "style" | "colSpan" | "rowSpan">;

export function MarkdownHeaderCell({ children, ...attributes }: CellProps) {
  return (
    <th {...attributes} className={`${CELL_CLASS} bg-surface text-contrast font-semibold`}>
      {children}
    </th>
  );
}

export function MarkdownDataCell({ children, ...attributes }: CellProps) {
  return (
    <td {...attributes} className={`${CELL_CLASS} align-top`}>
      {children}
    </td>
  );
}

/** A table as wide as it needs to be, in a box that scrolls. */
export function MarkdownTable({ children }: Pick<ComponentProps<"table">, "children">) {
  return (
    <HorizontalScrollFade
      className="my-3"
      scrollTestId="markdown-table-scroll"
      scrollClassName="custom-scrollbar-always [scrollbar-width:auto]"
      fadeTestIdPrefix="markdown-table-scroll-fade"
    >
      <table className="border-border w-max min-w-full border-separate border-spacing-0 overflow-hidden rounded-xl border text-sm [&>tbody>tr:last-child>*]:border-b-0">
        {children}
      </table>
    </HorizontalScrollFade>
  );
}
