import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

/** Keeps a panel inside a narrow window. */
export const MODAL_MAX_WIDTH_VIEWPORT = "dialog-viewport-width";

const MODAL_WIDTH_CLASS = {
  sm: "w-96",
  md: "w-130",
  lg: "w-160",
  xl: "w-180",
  /** As wide as its content, as far as the window allows. */
  viewport: MODAL_MAX_WIDTH_VIEWPORT,
};

export type ModalWidth = keyof typeof MODAL_WIDTH_CLASS;

export function modalWidthClassName(width: ModalWidth): string {
  return MODAL_WIDTH_CLASS[width];
}

/** The panel of a dialog. */
export function ModalBody({
  testID,
  children,
  className,
  width = "sm",
}: {
  testID?: string;
  children: ReactNode;
  className?: string;
  width?: ModalWidth;
}) {
  return (
    <div
      data-testid={testID}
      className={cn(
        "bg-base-secondary flex flex-col items-center gap-6 rounded-xl p-6",
        modalWidthClassName(width),
        className,
      )}
    >
      {children}
    </div>
  );
}
