import { type RefObject, useLayoutEffect, useState } from "react";
import { type Choice, fitChoices } from "./fit-choices.ts";

type Layout = { offered: readonly Choice[]; inline: ReadonlySet<Choice> };

const describe = ({ offered, inline }: Layout) => `${offered.join()} ${[...inline].join()}`;

/**
 * Which of the row's elements with a `data-choice` have room in it, by what they measure. Those without
 * room have to stay in it, hidden. Settled before the browser paints, so that nothing jumps.
 */
export function useInlineChoices(rowRef: RefObject<HTMLElement | null>): Layout {
  const [layout, setLayout] = useState<Layout>({ offered: [], inline: new Set() });
  useLayoutEffect(() => {
    const row = rowRef.current;
    if (!row) return;
    const elements = [...row.querySelectorAll<HTMLElement>("[data-choice]")];
    const measure = () => {
      const widths = new Map(
        elements.map((element) => [element.dataset.choice as Choice, element.offsetWidth]),
      );
      const offered = [...widths].flatMap(([choice, width]) => (width > 0 ? choice : []));
      const next = { offered, inline: fitChoices(row.clientWidth, widths) };
      setLayout((previous) => (describe(previous) === describe(next) ? previous : next));
    };
    measure();
    const observer = new ResizeObserver(measure);
    for (const element of [row, ...elements]) observer.observe(element);
    return () => observer.disconnect();
  }, [rowRef]);
  return layout;
}
