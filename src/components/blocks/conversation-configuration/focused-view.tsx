import type { ReactNode } from "react";

/** In a form the user wants to write. */
const focusElement = (element: HTMLElement | null) =>
  (element?.querySelector<HTMLElement>("form input, form textarea") ?? element)?.focus();

/**
 * Either the list of a section or the form that takes its place. Whatever had the focus is gone with the
 * other one, so this takes it over. Each needs a key of its own.
 */
export function FocusedView({ children }: { children: ReactNode }) {
  return (
    <div ref={focusElement} tabIndex={-1} className="flex flex-col gap-5 outline-none">
      {children}
    </div>
  );
}
