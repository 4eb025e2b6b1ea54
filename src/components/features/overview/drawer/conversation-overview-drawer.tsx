/*
 * Shows the drawer's content in one of two layouts: half the height below the page in a narrow
 * window, or else a resizable column that slides in at the side. Whether it is open comes from the
 * context, its width from the resizing hook. The column's box stays mounted when closed, with no
 * width, so that both opening and closing can be animated.
 */
import { type CSSProperties, useRef } from "react";
import { useTranslation } from "react-i18next";
import { ResizeSeparator } from "#/components/shared/resize-separator.tsx";
import { useResizableWidth } from "#/hooks/page/use-resizable-width.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { useIsPresent } from "../use-is-present.ts";
import { ConversationOverviewDrawerContent } from "./conversation-overview-drawer-content.tsx";
import { useConversationOverviewDrawer } from "../drawer-context.ts";

/**
 * Must match the duration-300 class below. If it were shorter, the content would vanish before the
 * column has closed.
 */
const TRANSITION_MS = 300;
const MIN_WIDTH_PX = 300;
/**
 * The limits hold for the width the user sets; what is shown is also capped at half the window. In
 * a window of 1000 pixels, a width of 640 appears as 500.
 */
const MAX_WIDTH_PX = 640;

/** Stands at the edge of the conversation's page, or in a narrow window below it. */
export function ConversationOverviewDrawer({ isMobile }: { isMobile: boolean }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { section } = useConversationOverviewDrawer();
  const isOpen = section !== null;
  const isPresent = useIsPresent(isOpen, TRANSITION_MS);

  const boxRef = useRef<HTMLDivElement>(null);
  const isRightToLeft = i18n.dir(i18n.language) === "rtl";
  const { drawerWidth, isDragging, handleMouseDown, resize } = useResizableWidth({
    // Its outer edge doesn't move while the inner one is dragged.
    containerRef: boxRef,
    defaultWidth: 420,
    minWidth: MIN_WIDTH_PX,
    maxWidth: MAX_WIDTH_PX,
    storageKey: "conversation-overview-drawer-width",
    enabled: isOpen && !isMobile,
    edge: isRightToLeft ? "left" : "right",
  });

  // A width from a larger window must leave the chat some room.
  const style = {
    "--conversation-overview-drawer-width": `min(${drawerWidth}px, 50vw)`,
  } as CSSProperties;

  // Stands after the hooks, which must run in the same order whichever layout is used. There is no
  // transition here: the content goes as soon as the section is null.
  if (isMobile) {
    return (
      isOpen && (
        <div className="border-border-subtle h-1/2 shrink-0 border-t">
          <ConversationOverviewDrawerContent />
        </div>
      )
    );
  }
  // The outer box changes its width while the inner one keeps the full width, so the content is
  // clipped and doesn't wrap anew. The transition is off during a drag, or the edge would trail
  // behind the pointer.
  return (
    <>
      {isOpen && (
        <ResizeSeparator
          testId="overview-drawer-resize-handle"
          label={t(I18nKey.CONVERSATION$OVERVIEW_PULL_REQUESTS)}
          edge={isRightToLeft ? "left" : "right"}
          width={drawerWidth}
          minWidth={MIN_WIDTH_PX}
          maxWidth={MAX_WIDTH_PX}
          keyStep={20}
          isDragging={isDragging}
          onMouseDown={handleMouseDown}
          onResize={resize}
        />
      )}
      <div
        ref={boxRef}
        data-testid="overview-drawer"
        data-resizing={isDragging || undefined}
        inert={!isOpen}
        style={style}
        className={cn(
          "shrink-0 overflow-x-clip",
          isOpen ? "w-(--conversation-overview-drawer-width) starting:w-0" : "w-0 opacity-0",
          !isDragging &&
            "transition-[width,opacity] duration-300 ease-in-out motion-reduce:transition-none starting:opacity-0",
        )}
      >
        <div className="border-border-subtle h-full w-(--conversation-overview-drawer-width) border-s">
          {isPresent && <ConversationOverviewDrawerContent />}
        </div>
      </div>
    </>
  );
}
