import { type RefObject, useCallback, useLayoutEffect, useState } from "react";
import { type Choice, fitChoices } from "./fit-choices.ts";

type Layout = { offered: readonly Choice[]; inline: ReadonlySet<Choice> };

const describe = ({ offered, inline }: Layout) => `${offered.join()} ${[...inline].join()}`;

const getElements = (row: HTMLElement) => [...row.querySelectorAll<HTMLElement>("[data-choice]")];

/**
 * Which of the row's elements with a `data-choice` have room in the element around it, by what they
 * measure. Those without room have to stay in the row, hidden. Settled before the browser paints, so that
 * nothing jumps.
 */
export function useInlineChoices(
  rowRef: RefObject<HTMLElement | null>,
  spaceBesides: number,
): Layout {
  const [layout, setLayout] = useState<Layout>({ offered: [], inline: new Set() });
  const measure = useCallback(() => {
    const row = rowRef.current;
    if (!row?.parentElement) return;
    const space = row.parentElement.clientWidth - spaceBesides;
    const widths = new Map(
      getElements(row).map(({ dataset, offsetWidth }) => [dataset.choice as Choice, offsetWidth]),
    );
    const offered = [...widths].flatMap(([choice, width]) => (width > 0 ? choice : []));
    const next = { offered, inline: fitChoices(space, widths) };
    setLayout((previous) => (describe(previous) === describe(next) ? previous : next));
  }, [rowRef, spaceBesides]);

  // An observer only tells of what the browser has painted already.
  useLayoutEffect(measure);
  useLayoutEffect(() => {
    const row = rowRef.current;
    if (!row?.parentElement) return;
    const observer = new ResizeObserver(measure);
    for (const element of [row.parentElement, ...getElements(row)]) observer.observe(element);
    return () => observer.disconnect();
  }, [rowRef, measure]);
  return layout;
}
