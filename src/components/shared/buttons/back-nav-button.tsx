/*
 * Draws the same look and content as a link when `to` is given, and as a plain button otherwise.
 */
import type { ReactNode } from "react";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { formControlBackNavButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { BackNavButtonContent } from "./back-nav-button-content.tsx";

/**
 * The union demands `onClick` where `to` is missing, so a button without an action doesn't
 * compile.
 */
type BackNavButtonProps = {
  children: ReactNode;
  ariaLabel?: string;
  testId?: string;
  className?: string;
} & ({ to: string; onClick?: () => void } | { to?: undefined; onClick: () => void });

/** Leads from a page back to the one above it. */
export function BackNavButton({
  children,
  ariaLabel,
  testId,
  className,
  to,
  onClick,
}: BackNavButtonProps) {
  const attributes = {
    "aria-label": ariaLabel,
    "data-testid": testId,
    className: cn(formControlBackNavButtonClassName, className),
    // The wrapper keeps the click event from the caller's handler and allows a link without one.
    onClick: () => onClick?.(),
    children: <BackNavButtonContent>{children}</BackNavButtonContent>,
  };
  return to === undefined ? (
    <button type="button" {...attributes} />
  ) : (
    <NavigationLink to={to} {...attributes} />
  );
}
