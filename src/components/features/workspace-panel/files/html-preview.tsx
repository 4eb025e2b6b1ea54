import { type SyntheticEvent, useMemo, useRef } from "react";
import { useFileRevisionStore } from "#/stores/file-revision-store.ts";
import { buildPreviewPage } from "./build-preview-page.ts";

type HtmlPreviewProps = {
  path: string;
  html: string;
  /** Where the file is served; null for one that isn't. */
  address: string | null;
};

/** A page of the workspace. It stands on our origin, and therefore runs no scripts. */
export function HtmlPreview({ path, html, address }: HtmlPreviewProps) {
  const page = useMemo(() => buildPreviewPage(html, address), [html, address]);
  // The page's pictures and styles may have changed while its text has not.
  const revision = useFileRevisionStore((store) => store.count);

  const placeRef = useRef({ left: 0, top: 0 });
  function keepPlace({ currentTarget }: SyntheticEvent<HTMLIFrameElement>): void {
    const view = currentTarget.contentWindow;
    // Null where a link has led to another host.
    if (!view || !currentTarget.contentDocument) return;
    view.scrollTo({ ...placeRef.current, behavior: "instant" });
    view.addEventListener("scroll", () => {
      placeRef.current = { left: view.scrollX, top: view.scrollY };
    });
  }
  return (
    <iframe
      key={revision}
      title={path}
      srcDoc={page}
      sandbox="allow-same-origin allow-popups allow-popups-to-escape-sandbox"
      onLoad={keepPlace}
      className="size-full border-0 bg-white scheme-light"
    />
  );
}
