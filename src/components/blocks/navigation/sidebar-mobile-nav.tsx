import { createContext, type ReactNode, use, useMemo, useState } from "react";
import { useLocation } from "react-router";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/use-breakpoint.ts";

type SidebarMobileNav = { isOpen: boolean; close: () => void; toggle: () => void };

const SidebarMobileNavContext = createContext<SidebarMobileNav | null>(null);

/** The drawer that holds the sidebar where the window has no place for it. */
export function useSidebarMobileNav(): SidebarMobileNav {
  const nav = use(SidebarMobileNavContext);
  if (!nav) throw new Error("useSidebarMobileNav must be used within SidebarMobileNavProvider");
  return nav;
}

export function SidebarMobileNavProvider({ children }: { children: ReactNode }) {
  const { key } = useLocation();
  const isNarrow = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  // Whoever goes somewhere, be it to the same page, has done with the drawer; a wide window has none.
  const occasion = `${key} ${isNarrow}`;
  const [openedOn, setOpenedOn] = useState<string | null>(null);
  if (openedOn !== null && openedOn !== occasion) setOpenedOn(null);

  const isOpen = openedOn === occasion;
  const nav = useMemo(
    () => ({
      isOpen,
      close: () => setOpenedOn(null),
      toggle: () => setOpenedOn(isOpen ? null : occasion),
    }),
    [isOpen, occasion],
  );
  return <SidebarMobileNavContext value={nav}>{children}</SidebarMobileNavContext>;
}
