import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useClickOutsideElement } from "#/hooks/page/use-click-outside-element.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { cn } from "#/utils/cn.ts";
import { useIsPresent } from "../use-is-present.ts";
import { ConversationOverviewPanel } from "./conversation-overview-panel.tsx";

const TRANSITION_MS = 200;
/** Of the chat and the overview together. */
const MIN_ROW_WIDTH_PX = 596;

/** Null until it is measured. */
function useHasRoom(asideRef: RefObject<HTMLElement | null>): boolean | null {
  const [hasRoom, setHasRoom] = useState<boolean | null>(null);
  useLayoutEffect(() => {
    const row = asideRef.current?.parentElement;
    if (!row) return;
    const measure = () => setHasRoom(row.clientWidth >= MIN_ROW_WIDTH_PX);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(row);
    return () => observer.disconnect();
  }, [asideRef]);
  return hasRoom;
}

/** Over the chat, until the user turns to something else. */
function FloatingOverview() {
  const close = () => useConversationStore.getState().setIsOverviewPanelShown(false);
  useCloseOnEscape(true, close);
  const ref = useClickOutsideElement<HTMLDivElement>(close);
  return (
    <div
      ref={ref}
      data-testid="overview-over-chat"
      className="border-border-subtle bg-tertiary text-foreground absolute end-3 top-3 z-30 max-h-[calc(100%-1.5rem)] w-67 max-w-[calc(100%-1.5rem)] overflow-y-auto rounded-lg border shadow-lg"
    >
      <ConversationOverviewPanel />
    </div>
  );
}

/** The overview's place beside the chat. It grows out of the edge, and the chat makes room. */
export function OverviewAside() {
  const ref = useRef<HTMLDivElement>(null);
  const isWanted = useConversationStore((store) => store.isOverviewPanelShown);
  const isNarrow = useBreakpoint();
  const hasRoom = useHasRoom(ref);
  const isShown = isWanted && hasRoom === true && !isNarrow;
  const isPresent = useIsPresent(isShown, TRANSITION_MS);
  return (
    <>
      {isWanted && hasRoom !== null && !isShown && <FloatingOverview />}
      <div
        ref={ref}
        data-testid="overview-column"
        inert={!isShown}
        className={cn(
          "shrink-0 overflow-x-clip transition-[width,opacity] duration-200 ease-in-out",
          isShown
            ? "w-67 motion-reduce:transition-none"
            : // The room is given back only after the fading.
              "w-0 opacity-0 motion-reduce:[transition:opacity_0.2s,width_0s_0.2s]",
        )}
      >
        {/* Has its final width from the start, so that nothing in it wraps anew. */}
        <div className="h-full w-67 overflow-y-auto py-3 pe-3">
          {isPresent && (
            <div className="border-border-subtle bg-surface-raised rounded-lg border">
              <ConversationOverviewPanel />
            </div>
          )}
        </div>
      </div>
    </>
  );
}
