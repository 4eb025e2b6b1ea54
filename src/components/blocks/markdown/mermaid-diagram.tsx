import { type ReactNode, useEffect, useMemo, useState } from "react";
import { cn } from "#/utils/cn.ts";
import { drawDiagram, getStoredDrawing } from "./draw-diagram.ts";
import { OutsidePictureButton } from "./outside-picture-button.tsx";
import { usePictureGate } from "./outside-pictures.ts";
import { secureDrawing } from "./secure-drawing.ts";
import "./markdown.css";

/** A source that streams in changes with every word: it is drawn when it has come to rest. */
const DRAW_DELAY_MS = 100;

type MermaidDiagramProps = {
  source: string;
  /** Shown when the source is no diagram. */
  fallback: ReactNode;
  className?: string;
};

/** A diagram drawn from its text, in the colours of the page. */
export function MermaidDiagram({ source, fallback, className }: MermaidDiagramProps) {
  const stored = getStoredDrawing(source);
  /** Undefined before the first drawing, null when the source is no diagram. */
  const [drawn, setDrawn] = useState<string | null | undefined>(stored);
  if (stored !== undefined && stored !== drawn) setDrawn(stored);

  useEffect(() => {
    if (getStoredDrawing(source) !== undefined) return;
    let isAbandoned = false;
    const timer = setTimeout(() => {
      const showUnlessAbandoned = (svg: string | null) => {
        if (!isAbandoned) setDrawn(svg);
      };
      drawDiagram(source).then(showUnlessAbandoned, () => showUnlessAbandoned(null));
    }, DRAW_DELAY_MS);
    return () => {
      isAbandoned = true;
      clearTimeout(timer);
    };
  }, [source]);

  const { isWaiting, showPicture } = usePictureGate();
  const drawing = useMemo(
    () => (drawn ? secureDrawing(drawn, isWaiting) : null),
    [drawn, isWaiting],
  );

  if (drawn === null) return fallback;
  if (!drawing) {
    return (
      <div
        aria-busy
        data-testid="mermaid-diagram-pending"
        className={cn(
          "border-border bg-surface-raised/40 my-3 h-40 animate-pulse rounded-lg border",
          className,
        )}
      />
    );
  }
  return (
    <>
      <div
        data-testid="mermaid-diagram"
        // It scrolls, so the keyboard must get there too.
        tabIndex={0}
        className={cn(
          "mermaid-diagram border-border bg-surface my-3 overflow-x-auto rounded-lg border p-4 [&>svg]:mx-auto",
          // One that is too wide begins at the left in every language. Its words keep their direction.
          "rtl:[direction:ltr] rtl:[&>svg]:[direction:rtl]",
          className,
        )}
        dangerouslySetInnerHTML={{ __html: drawing.svg }}
      />
      {drawing.waitingPictures.map((address) => (
        <OutsidePictureButton
          key={address}
          address={address}
          onClick={() => showPicture(address)}
        />
      ))}
    </>
  );
}
