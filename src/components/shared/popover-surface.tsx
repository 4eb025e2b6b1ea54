import { Popover } from "@base-ui/react/popover";
import type { ComponentProps } from "react";
import { cn } from "#/utils/cn.ts";
import { useAppearancePortalProps } from "./appearance-portal.tsx";

type PopoverSurfaceProps = Omit<ComponentProps<typeof Popover.Popup>, "className"> &
  Pick<ComponentProps<typeof Popover.Positioner>, "side" | "align" | "anchor"> &
  // Within a dialog this has to be the dialog, which else covers it.
  Pick<ComponentProps<typeof Popover.Portal>, "container"> & {
    /** Between the surface and what has opened it. */
    gap?: number;
    className?: string;
  };

/** What a popover shows, beside its trigger and never outside of the window. */
export function PopoverSurface({
  side,
  align,
  anchor,
  container,
  gap = 8,
  className,
  ...popup
}: PopoverSurfaceProps) {
  return (
    <Popover.Portal {...useAppearancePortalProps()} container={container}>
      <Popover.Positioner
        positionMethod="fixed"
        side={side}
        align={align}
        anchor={anchor}
        sideOffset={gap}
        collisionPadding={8}
        className="z-50"
      >
        <Popover.Popup
          {...popup}
          className={cn(
            "border-border-subtle bg-tertiary text-foreground max-h-(--available-height) max-w-(--available-width) overflow-y-auto rounded-md border p-1 shadow-lg outline-none",
            className,
          )}
        />
      </Popover.Positioner>
    </Popover.Portal>
  );
}
