import type { ReactNode } from "react";
import { openFileInFilesTab } from "#/hooks/client-tools/tavrel-ui.ts";

/** A link of a text to a file of the workspace. */
export function FileLink({ path, children }: { path: string; children: ReactNode }) {
  return (
    <button
      type="button"
      title={path}
      className="text-link cursor-pointer text-start wrap-anywhere underline"
      onClick={(event) => {
        // The text may stand in something that a click opens or closes.
        event.stopPropagation();
        openFileInFilesTab(path);
      }}
    >
      {children}
    </button>
  );
}
