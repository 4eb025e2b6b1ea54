import {
  createContext,
  type ReactNode,
  type RefObject,
  use,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from "react";
import { useLocation } from "react-router";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";

type SidebarMobileNav = {
  isOpen: boolean;
  close: () => void;
  toggle: () => void;
  /** The button that gets the focus when the drawer closes. Each page may have its own. */
  toggleRef: RefObject<HTMLButtonElement | null>;
};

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
  const toggleRef = useRef<HTMLButtonElement>(null);
  const returnFocus = useEffectEvent(() => {
    const focused = document.activeElement;
    if (focused === document.body || focused?.closest("[inert]")) toggleRef.current?.focus();
  });
  useEffect(() => {
    if (isOpen) return () => returnFocus();
  }, [isOpen]);

  const nav = useMemo(
    () => ({
      isOpen,
      close: () => setOpenedOn(null),
      toggle: () => setOpenedOn(isOpen ? null : occasion),
      toggleRef,
    }),
    [isOpen, occasion],
  );
  return <SidebarMobileNavContext value={nav}>{children}</SidebarMobileNavContext>;
}
