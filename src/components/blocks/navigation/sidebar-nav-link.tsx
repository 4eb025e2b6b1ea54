import type { ReactNode } from "react";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { moveThroughRow } from "#/components/shared/move-through-row.ts";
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
  /** Whether the row stands for the page on the screen, where the address alone doesn't tell. */
  isActive?: boolean | undefined;
  /** Shows only the icon. The name is then a tooltip, and what a screen reader says. */
  collapsed?: boolean;
  /** A small button that lies over the end of the row, and to which the arrow keys lead. */
  action?: ReactNode;
};

/** A row of a column of links. */
export function SidebarNavLink({
  to,
  label,
  icon,
  testId,
  end,
  isActive,
  collapsed = false,
  action,
}: SidebarNavLinkProps) {
  const link = (
    <StyledTooltip content={label} isDisabled={!collapsed}>
      <NavigationLink
        to={to}
        end={end}
        isActive={isActive}
        data-testid={testId}
        className={(state) =>
          cn(
            sidebarRowClassName,
            state.isActive && "bg-surface-raised text-contrast",
            action && !collapsed && "pe-10",
          )
        }
      >
        {icon}
        <TruncatedText className={collapsed ? "sr-only" : undefined}>{label}</TruncatedText>
      </NavigationLink>
    </StyledTooltip>
  );
  if (!action || collapsed) return link;
  return (
    <div onKeyDown={moveThroughRow} className="group relative">
      {link}
      {action}
    </div>
  );
}
