/*
 * Gathers the router's location, running navigation and route parameters into one memoized context
 * value. The path is in it twice: as a value that rerenders its readers, and behind a getter that
 * reads a ref and keeps its identity.
 */
import { type ReactNode, useCallback, useLayoutEffect, useMemo, useRef } from "react";
import { useLocation, useMatches, useNavigate, useNavigation } from "react-router";
import { NavigationProvider } from "./navigation-context.ts";

/** Always the same function, which tells the latest path: also to work that outlives its screen. */
export function useCurrentPathGetter(pathname: string): () => string {
  const latest = useRef(pathname);
  // A layout effect runs before the ordinary effects of the same commit, so those already read the
  // new path.
  useLayoutEffect(() => {
    latest.current = pathname;
  }, [pathname]);
  return useCallback(() => latest.current, []);
}

/** Tells the screens inside what the router knows. */
export function NavigationContextProvider({ children }: { children: ReactNode }) {
  const { pathname: currentPath, search: currentSearch } = useLocation();
  const navigate = useNavigate();
  const isNavigating = useNavigation().location !== undefined;
  // Matches run from the root to the leaf, so the deepest route with the parameter wins.
  const conversationId =
    useMatches().findLast(({ params }) => params.conversationId)?.params.conversationId ?? null;
  const getCurrentPath = useCurrentPathGetter(currentPath);
  const value = useMemo(
    () => ({ currentPath, currentSearch, conversationId, isNavigating, navigate, getCurrentPath }),
    [currentPath, currentSearch, conversationId, isNavigating, navigate, getCurrentPath],
  );
  return <NavigationProvider value={value}>{children}</NavigationProvider>;
}
