import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

const AWAY_CLASS = {
  start: "-translate-x-full rtl:translate-x-full",
  end: "translate-x-full rtl:-translate-x-full",
};

type SlidingPaneProps = {
  isShown: boolean;
  /** Where it waits until it is shown. */
  side: keyof typeof AWAY_CLASS;
  children: ReactNode;
};

/** One of two panes in a positioned element: one slides in as the other slides out. */
export function SlidingPane({ isShown, side, children }: SlidingPaneProps) {
  return (
    <div
      inert={!isShown}
      className={cn(
        // The room above and below is for the focus rings, which would be cut off.
        "flex w-full flex-col gap-6 py-1 transition-[translate] duration-300 ease-out motion-reduce:transition-none",
        // Only on its way out does it stay visible for a while: what is not visible yet takes no focus.
        !isShown && [
          "invisible absolute top-0 transition-[translate,visibility]",
          AWAY_CLASS[side],
        ],
      )}
    >
      {children}
    </div>
  );
}
