import { Tooltip as BaseTooltip } from "@base-ui/react/tooltip";
import { isValidElement, type ReactNode, useRef } from "react";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { cn } from "#/utils/cn.ts";

type Side = "top" | "bottom" | "left" | "right";
type Alignment = "start" | "end";

export type TooltipProps = {
  /** A single element is the trigger itself and stays as it is; anything else gets a span around it. */
  children: ReactNode;
  content: ReactNode;
  placement?: Side | `${Side}-${Alignment}`;
  /** The distance to the trigger, in pixels. */
  offset?: number;
  shouldFlip?: boolean;
  showArrow?: boolean;
  delay?: number;
  closeDelay?: number;
  isOpen?: boolean;
  isDisabled?: boolean;
  disableAnimation?: boolean;
  className?: string;
  classNames?: { content?: string };
};

export function Tooltip({
  children,
  content,
  placement = "top",
  offset,
  shouldFlip = true,
  showArrow = false,
  delay = 0,
  closeDelay,
  isOpen,
  isDisabled,
  disableAnimation = false,
  className,
  classNames,
}: TooltipProps) {
  const portalProps = useAppearancePortalProps();
  const actionsRef = useRef<BaseTooltip.Root.Actions>(null);
  const [side, align] = placement.split("-") as [Side, Alignment | undefined];
  return (
    <BaseTooltip.Root
      open={isOpen}
      disabled={isDisabled}
      actionsRef={actionsRef}
      onOpenChange={(_open, details) => {
        if (details.reason !== "escape-key") return;
        // A tooltip goes with the press, but does not use it up: it is meant for the menu or dialog.
        details.cancel();
        details.allowPropagation();
        actionsRef.current?.close();
      }}
    >
      <BaseTooltip.Trigger
        delay={delay}
        closeDelay={closeDelay}
        render={isValidElement<object>(children) ? children : <span>{children}</span>}
      />
      <BaseTooltip.Portal {...portalProps}>
        <BaseTooltip.Positioner
          side={side}
          align={align ?? "center"}
          sideOffset={offset}
          collisionAvoidance={{ side: shouldFlip ? "flip" : "none" }}
          className="z-9999"
        >
          <BaseTooltip.Popup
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
