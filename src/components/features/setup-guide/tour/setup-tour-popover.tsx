import { Popover } from "@base-ui/react/popover";
import { type KeyboardEvent, useEffect, useRef } from "react";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { getTabbableElements } from "#/components/shared/modals/tabbable-elements.ts";
import { type ShownTourStop, useSetupTourStore } from "./run-setup-tour.ts";

/** How far the lit part reaches beyond the anchor, and the popover's distance from it. */
const STAGE_PADDING_PX = 8;
const STAGE_RADIUS_PX = 8;
const POPOVER_GAP_PX = 16;

/** The whole window but for the lit part. */
function describeShade({ x, y, width, height }: DOMRect): string {
  const radius = STAGE_RADIUS_PX;
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx} ${dy}`;
  const across = width + 2 * (STAGE_PADDING_PX - radius);
  const down = height + 2 * (STAGE_PADDING_PX - radius);
  const stage = [
    `M${x - STAGE_PADDING_PX + radius} ${y - STAGE_PADDING_PX}`,
    `h${across}${corner(radius, radius)}v${down}${corner(-radius, radius)}`,
    `h${-across}${corner(-radius, -radius)}v${-down}${corner(radius, -radius)}z`,
  ].join("");
  return `path(evenodd, "M0 0H${window.innerWidth}V${window.innerHeight}H0z${stage}")`;
}

/** Dims everything but the anchor, and keeps the pointer from it. */
function Shade({ anchor }: { anchor: HTMLElement }) {
  const shadeRef = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let frame = 0;
    // Whatever moves the anchor: its page scrolls, something loads above it, the window changes.
    function follow() {
      if (shadeRef.current) {
        shadeRef.current.style.clipPath = describeShade(anchor.getBoundingClientRect());
      }
      frame = requestAnimationFrame(follow);
    }
    follow();
    return () => cancelAnimationFrame(frame);
  }, [anchor]);
  return <div ref={shadeRef} className="fixed inset-0 z-80 bg-black/60" />;
}

function TourStop({ shown }: { shown: ShownTourStop }) {
  const portalProps = useAppearancePortalProps();
  const { stop, anchor, side, position, total, labels, onNext, onBack, onClose } = shown;

  /** The popover stands at the end of the page, the anchor anywhere before it. */
  function leadToAnchor(event: KeyboardEvent<HTMLElement>) {
    const isLast = document.activeElement === getTabbableElements(event.currentTarget).at(-1);
    const target = anchor.tabIndex >= 0 ? anchor : getTabbableElements(anchor)[0];
    if (event.key !== "Tab" || event.shiftKey || !isLast || !target) return;
    event.preventDefault();
    target.focus();
  }

  return (
    <Popover.Root
      open
      onOpenChange={(_open, details) => {
        // Only its own buttons end a tour. A press of Escape is meant for the dialog around it.
        details.cancel();
        details.allowPropagation();
      }}
    >
      <Popover.Portal
        {...portalProps}
        // An open dialog would keep the focus from what stands outside of it.
        container={anchor.closest<HTMLElement>("[aria-modal='true']") ?? undefined}
      >
        {!stop.interactive && <Shade anchor={anchor} />}
        <Popover.Positioner
          anchor={anchor}
          side={side}
          align="start"
          positionMethod="fixed"
          sideOffset={STAGE_PADDING_PX + POPOVER_GAP_PX}
          collisionPadding={8}
          // Over an anchor that fills the window, rather than out of sight.
          collisionAvoidance={{ side: "shift", align: "shift" }}
          className="z-80"
        >
          <Popover.Popup
            data-testid="setup-tour-popover"
            initialFocus={!stop.interactive}
            onKeyDown={leadToAnchor}
            // Beside the anchor there may be no more room than for the least width.
            className="border-border bg-base-secondary relative flex w-max max-w-[min(25rem,var(--available-width))] min-w-[min(18.75rem,var(--available-width))] flex-col gap-2 rounded-xl border p-4 text-sm shadow-lg outline-none data-[side=left]:max-w-75 data-[side=right]:max-w-75"
          >
            <Popover.Title className="text-contrast pe-8 font-medium">{stop.title}</Popover.Title>
            <Popover.Description className="text-muted leading-5">{stop.body}</Popover.Description>
            {!stop.hideFooter && (
              <footer className="mt-2 flex items-center justify-end gap-2">
                {total > 1 && (
                  <span className="text-muted me-auto text-xs">
                    {position}/{total}
                  </span>
                )}
                {onBack && (
                  <BrandButton type="button" variant="secondary" onClick={onBack}>
                    {labels.previous}
                  </BrandButton>
                )}
                {onNext && (
                  <BrandButton type="button" variant="primary" onClick={onNext}>
                    {position === total ? labels.done : labels.next}
                  </BrandButton>
                )}
              </footer>
            )}
            <ModalCloseButton onClose={onClose} />
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}

/** Shows the tour that runs. */
export function SetupTourPopover() {
  const shown = useSetupTourStore((state) => state.shown);
  return shown && <TourStop key={shown.position} shown={shown} />;
}
