import type { ReactNode } from "react";

/** Of a form in a dialog. Its buttons, and the message above them, stay in sight below. */
export function ScrollingFields({ children }: { children: ReactNode }) {
  return (
    // The margin leaves room for the outline of what has the focus. In a low window all of the dialog scrolls.
    <div className="custom-scrollbar low:shrink-0 -m-1 flex min-h-0 flex-col gap-5 overflow-y-auto p-1">
      {children}
    </div>
  );
}
