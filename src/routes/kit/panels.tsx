/*
 * Renders a kit page of cards, rows that reveal an action, scrolling areas and a panel whose width
 * can be dragged. Its looks come largely from shared class names and class helpers, so a change to
 * those shows up here. Apart from the draggable width, which a hook manages, the page keeps no
 * state, and its buttons have no click handlers.
 */
import { Pin } from "lucide-react";
import { useRef } from "react";
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { HorizontalScrollFade } from "#/components/shared/horizontal-scroll-fade.tsx";
import { ResizeHandle } from "#/components/shared/resize-handle.tsx";
import { useResizableWidth } from "#/hooks/page/use-resizable-width.ts";
import { dropdownViewportClassName } from "#/utils/classes/dropdown-classes.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
  extensionModuleCardInteractiveClassName,
  extensionModuleCardSurfaceClassName,
  extensionModuleEmptyStateClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import {
  hoverFadeOutClassName,
  hoverRevealActionClassName,
  hoverRevealWidthClassName,
} from "#/utils/classes/hover-reveal-classes.ts";
import { pillToggleClassName } from "#/utils/classes/pill-toggle-classes.ts";
import { cn } from "#/utils/cn.ts";

export const title = "Panels";

/**
 * Used for both the row of pills and the scrolling list. Each name doubles as a React key, so it
 * may appear just once.
 */
const TOPICS = ["GitHub", "Slack", "Linear", "Jira", "Email", "Calendar", "Webhook", "Schedule"];

function ResizablePanel() {
  const panelRef = useRef<HTMLDivElement>(null);
  // The hook gets the element to resize and hands back the width and the mouse handler, which goes
  // on the handle. The Specimen around it is 24rem wide, 384px at the usual root size, so the
  // maximum of 360 still leaves the handle room inside the border. The storage key belongs to this
  // example alone; reusing it elsewhere would mix two widths.
  const { drawerWidth, isDragging, handleMouseDown } = useResizableWidth({
    containerRef: panelRef,
    defaultWidth: 220,
    minWidth: 160,
    maxWidth: 360,
    storageKey: "velquin-kit-panel-width",
    edge: "left",
  });
  // The width is an inline style because it is known only at run time. The panel may not shrink,
  // or flex layout could make it narrower than the number it displays.
  return (
    <div className="border-border-subtle flex h-24 w-full rounded-lg border">
      <div ref={panelRef} style={{ width: drawerWidth }} className="shrink-0 p-3 text-sm">
        {drawerWidth} px
      </div>
      <ResizeHandle
        testId="kit-resize"
        onMouseDown={handleMouseDown}
        isDragging={isDragging}
        className="bg-border"
      />
      <div className="border-border-subtle border-l" />
    </div>
  );
}

/**
 * The age and the pin button share one spot: the button is positioned absolutely within the
 * relative box that holds the age. All three helpers must get the same forceVisible, or both could
 * show at once. The "group" class lets those parts react to hovering anywhere on the row.
 */
function HoverRow({ forceVisible }: { forceVisible?: boolean }) {
  return (
    <div className="group hover:bg-interactive-hover-low flex w-full items-center justify-between rounded-md p-2 text-sm">
      Fix the login test
      <div className={cn("relative text-right", hoverRevealWidthClassName(forceVisible))}>
        <span className={cn("text-muted text-xs", hoverFadeOutClassName(forceVisible))}>2h</span>
        <button
          type="button"
          aria-label="Pin"
          className={cn("absolute top-0.5 right-0", hoverRevealActionClassName(forceVisible))}
        >
          <Pin className="size-4" aria-hidden />
        </button>
      </div>
    </div>
  );
}

/**
 * The pills sit in a w-max row, which keeps them on one line wider than its frame, so there is
 * something to drag. Their aria-pressed and their class are both fixed to false and should change
 * together.
 */
export default function Panels() {
  return (
    <>
      <SpecimenGroup title="Cards">
        <div className={extensionModuleCardGridContainerClassName}>
          <div className={extensionModuleCardGridClassName}>
            {["Code review", "Release notes"].map((name) => (
              <button
                key={name}
                type="button"
                className={cn(
                  extensionModuleCardSurfaceClassName,
                  extensionModuleCardInteractiveClassName,
                  "p-4 text-left text-sm",
                )}
              >
                {name}
              </button>
            ))}
            <div className={extensionModuleEmptyStateClassName}>Nothing installed yet</div>
          </div>
        </div>
      </SpecimenGroup>
      <SpecimenGroup title="Rows and lines">
        <Specimen label="actions on hover" className="w-64">
          <HoverRow />
          <HoverRow forceVisible />
        </Specimen>
        <Specimen label="a line that can be dragged" className="w-72">
          <HorizontalScrollFade draggable className="w-full" scrollTestId="kit-scroller">
            <div className="flex w-max gap-2 p-1">
              {TOPICS.map((topic) => (
                <button
                  key={topic}
                  type="button"
                  aria-pressed={false}
                  className={pillToggleClassName(false)}
                >
                  {topic}
                </button>
              ))}
            </div>
          </HorizontalScrollFade>
        </Specimen>
        <Specimen label="thin scroll bar" className="w-48">
          <div
            className={cn(dropdownViewportClassName, "max-h-24 w-full text-sm")}
            role="region"
            aria-label="Topics"
            // A region that scrolls must be reachable by keyboard.
            tabIndex={0}
          >
            {TOPICS.map((topic) => (
              <p key={topic}>{topic}</p>
            ))}
          </div>
        </Specimen>
        <Specimen label="a width that can be dragged" className="w-96">
          <ResizablePanel />
        </Specimen>
      </SpecimenGroup>
    </>
  );
}
