import { Tooltip as BaseTooltip } from "@base-ui/react/tooltip";
import type { FocusEvent, ReactNode, RefObject } from "react";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { cn } from "#/utils/cn.ts";

type Side = "top" | "bottom" | "left" | "right";
type Alignment = "start" | "end";

export type TooltipPopupProps = {
  content: ReactNode;
  placement?: Side | `${Side}-${Alignment}`;
  /** The distance to the trigger, in pixels. */
  offset?: number;
  shouldFlip?: boolean;
  showArrow?: boolean;
  disableAnimation?: boolean;
  className?: string;
  classNames?: { content?: string };
  /** Where it stands in the page, so that Tab finds the links in it. By default at the very end. */
  container?: RefObject<HTMLElement | null>;
};

type AnchoredTooltipPopupProps = TooltipPopupProps & {
  /** The trigger is the element that this describes. */
  id: string;
  isOpen: boolean;
  onPointerEnter: () => void;
  onPointerLeave: () => void;
  onBlur: (event: FocusEvent) => void;
  onClose: () => void;
};

/** What a tooltip shows, apart from its trigger: the library that places it is the heavier part. */
export default function TooltipPopup({
  id,
  isOpen,
  onPointerEnter,
  onPointerLeave,
  onBlur,
  onClose,
  content,
  placement = "top",
  offset,
  shouldFlip = true,
  showArrow = false,
  disableAnimation = false,
  className,
  classNames,
  container,
}: AnchoredTooltipPopupProps) {
  const portalProps = useAppearancePortalProps();
  const [side, align] = placement.split("-") as [Side, Alignment | undefined];
  return (
    <BaseTooltip.Root
      open={isOpen}
      onOpenChange={(_open, details) => {
        if (details.reason !== "escape-key") return;
        // A tooltip goes with the press, but does not use it up: it is meant for the menu or dialog.
        details.cancel();
        details.allowPropagation();
        onClose();
      }}
    >
      <BaseTooltip.Portal {...portalProps} container={container}>
        <BaseTooltip.Positioner
          anchor={() => document.querySelector(`[aria-describedby~="${id}"]`)}
          side={side}
          align={align ?? "center"}
          sideOffset={offset}
          collisionAvoidance={{ side: shouldFlip ? "flip" : "none" }}
          className="z-9999"
        >
          <BaseTooltip.Popup
            id={id}
            role="tooltip"
            onPointerEnter={onPointerEnter}
            onPointerLeave={onPointerLeave}
            onBlur={onBlur}
            className={cn(
              "max-w-(--available-width) wrap-break-word",
              !disableAnimation &&
                "transition-opacity duration-75 data-ending-style:opacity-0 data-starting-style:opacity-0 motion-reduce:transition-none",
              className,
              classNames?.content,
            )}
          >
            {showArrow && (
              <BaseTooltip.Arrow className="size-2 rotate-45 bg-inherit data-[side=bottom]:-top-1 data-[side=left]:-right-1 data-[side=right]:-left-1 data-[side=top]:-bottom-1" />
            )}
            {content}
          </BaseTooltip.Popup>
        </BaseTooltip.Positioner>
      </BaseTooltip.Portal>
    </BaseTooltip.Root>
  );
}
