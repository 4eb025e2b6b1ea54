import type { ComponentProps, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

type HeaderToggleProps = Pick<
  ComponentProps<"button">,
  | "ref"
  | "id"
  | "className"
  | "onClick"
  | "onPointerEnter"
  | "onPointerLeave"
  | "aria-pressed"
  | "aria-expanded"
> & {
  testId: string;
  label: string;
  /** The conversation can only be read: its workspace is gone. */
  isArchived: boolean;
  isHighlighted?: boolean;
  /** Something else hangs below the button. */
  isTooltipHidden?: boolean;
  children: ReactNode;
};

/** A button of the header that shows or hides something beside the chat. */
export function HeaderToggle({
  testId,
  label,
  isArchived,
  isHighlighted = false,
  isTooltipHidden,
  className,
  onClick,
  children,
  ...attributes
}: HeaderToggleProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const name = isArchived ? t(I18nKey.CONVERSATION$UNAVAILABLE_FOR_ARCHIVES) : label;
  return (
    <StyledTooltip content={name} placement="bottom" isDisabled={isTooltipHidden}>
      <button
        {...attributes}
        type="button"
        data-testid={testId}
        aria-label={name}
        // Not disabled for the browser, which would then not show the tooltip that says why.
        aria-disabled={isArchived}
        onClick={isArchived ? undefined : onClick}
        className={cn(
          formControlMutedIconButtonClassName,
          "h-8 min-w-8 rounded-md",
          isArchived && "cursor-not-allowed opacity-50",
          isHighlighted && "bg-contrast/10 text-contrast",
          className,
        )}
      >
        {children}
      </button>
    </StyledTooltip>
  );
}
