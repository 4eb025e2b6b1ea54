import type { ReactNode } from "react";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { cn } from "#/utils/cn.ts";
import { formControlTransitionClassName } from "#/utils/classes/form-control-classes.ts";

/** Also for rows that lead out of the app. Fingers need more height than a mouse. */
export const sidebarRowClassName = cn(
  "flex min-h-9 w-full min-w-0 items-center gap-2.5 rounded-lg px-3 py-1.5 text-sm text-text-secondary pointer-coarse:min-h-11",
  "hover:bg-interactive-hover-low hover:text-contrast focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-focus",
  formControlTransitionClassName,
);

type SidebarNavLinkProps = {
  to: string;
  label: string;
  icon: ReactNode;
  testId?: string;
  /** Active on exactly this page, not on those below it. */
  end?: boolean;
  /** Shows only the icon. The name is then a tooltip, and what a screen reader says. */
  collapsed?: boolean;
};

/** A row of a column of links. */
export function SidebarNavLink({
  to,
  label,
  icon,
  testId,
  end,
  collapsed = false,
}: SidebarNavLinkProps) {
  return (
    <StyledTooltip content={label} isDisabled={!collapsed}>
      <NavigationLink
        to={to}
        end={end}
        data-testid={testId}
        className={({ isActive }) =>
          cn(sidebarRowClassName, isActive && "bg-surface-raised text-contrast")
        }
      >
        {icon}
        <TruncatedText className={collapsed ? "sr-only" : undefined}>{label}</TruncatedText>
      </NavigationLink>
    </StyledTooltip>
  );
}
