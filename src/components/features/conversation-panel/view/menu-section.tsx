/*
 * Groups menu items under a visible caption, which also names the group for assistive technology.
 * The id that ties them together comes from useId, so several sections can share a page.
 */
import { type ReactNode, useId } from "react";
import { dropdownListClassName } from "#/utils/classes/dropdown-classes.ts";

/** Items that belong together, below their caption. */
export function MenuSection({ caption, children }: { caption: string; children: ReactNode }) {
  const captionId = useId();
  return (
    <div role="group" aria-labelledby={captionId} className={dropdownListClassName}>
      <div
        id={captionId}
        role="presentation"
        className="text-text-secondary text-2xs px-2 pt-1.5 pb-1 font-medium tracking-widest uppercase"
      >
        {caption}
      </div>
      {children}
    </div>
  );
}
