import type { ComponentProps, ReactNode } from "react";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";

export type CardLinkTarget = Pick<ComponentProps<typeof NavigationLink>, "to" | "onClick">;

type CardLinkProps = {
  /** Missing for a card that leads nowhere, or whose caller has put it into a link. */
  target?: CardLinkTarget;
  className: string;
  children: ReactNode;
} & Pick<ComponentProps<"a">, "id" | "aria-describedby" | "aria-hidden" | "tabIndex">;

/**
 * Part of a conversation's card that leads to the conversation. The buttons of the card stand beside
 * such parts: a link that holds buttons is a riddle for screen readers.
 */
export function CardLink({ target, children, className, ...attributes }: CardLinkProps) {
  if (!target) return <div className={className}>{children}</div>;
  return (
    <NavigationLink {...target} {...attributes} className={className}>
      {children}
    </NavigationLink>
  );
}
