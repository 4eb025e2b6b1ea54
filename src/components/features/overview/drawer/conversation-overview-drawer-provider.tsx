/*
 * Holds which section of the drawer is open and shares it by context with the page's body and the
 * drawer, which are both rendered inside it. Opening records the focused element and then sets the
 * section; closing sets it to null and leaves the ref as it is, so that the focus can still be
 * returned.
 */
import { type ReactNode, useMemo, useRef, useState } from "react";
import { useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { cn } from "#/utils/cn.ts";
import { ConversationOverviewDrawer } from "../later-parts.ts";
import { useHasBeen } from "#/hooks/page/use-has-been.ts";
import { OverviewDrawerContext, type OverviewDrawerSection } from "../drawer-context.ts";

/** The body of a conversation's page, and beside it the drawer that the overview opens. */
export function ConversationOverviewDrawerProvider({ children }: { children: ReactNode }) {
  const [section, setSection] = useState<OverviewDrawerSection | null>(null);
  const openerRef = useRef<HTMLElement>(null);
  const drawer = useMemo(
    () => ({
      section,
      openSection(next: OverviewDrawerSection) {
        // Has to be read now, before the drawer renders and the focus can move into it.
        openerRef.current = document.activeElement as HTMLElement | null;
        setSection(next);
      },
      closeDrawer: () => setSection(null),
      openerRef,
    }),
    [section],
  );
  const hasBeenOpen = useHasBeen(section !== null);
  const isMobile = useBreakpoint();
  return (
    <OverviewDrawerContext value={drawer}>
      <div className={cn("flex h-full min-h-0 overflow-x-clip", isMobile && "flex-col")}>
        <div className="min-h-0 min-w-0 flex-1">{children}</div>
        {hasBeenOpen && <ConversationOverviewDrawer isMobile={isMobile} />}
      </div>
    </OverviewDrawerContext>
  );
}
