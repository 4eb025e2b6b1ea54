import { type ReactNode, use, useCallback, useMemo } from "react";
import {
  UNSAFE_DataRouterContext,
  useLocation,
  useMatches,
  useNavigate,
  useNavigation,
} from "react-router";
import { getAgentTavrelBasePath } from "#/utils/browser/base-path.ts";
import { NavigationProvider } from "./navigation-context.ts";

/**
 * Always the same function, which tells the latest path: also to work that outlives its screen, and
 * while the next screen is still being drawn.
 */
function useCurrentPathGetter(): () => string {
  const router = use(UNSAFE_DataRouterContext)?.router;
  return useCallback(() => {
    const pathname = router?.state.location.pathname ?? "/";
    const basePath = getAgentTavrelBasePath();
    return pathname.startsWith(`${basePath}/`) ? pathname.slice(basePath.length) : pathname;
  }, [router]);
}

/** Tells the screens inside what the router knows. */
export function NavigationContextProvider({ children }: { children: ReactNode }) {
  const { pathname: currentPath, search: currentSearch } = useLocation();
  const navigate = useNavigate();
  const isNavigating = useNavigation().location !== undefined;
  const conversationId =
    useMatches().findLast(({ params }) => params.conversationId)?.params.conversationId ?? null;
  const getCurrentPath = useCurrentPathGetter();
  const value = useMemo(
    () => ({ currentPath, currentSearch, conversationId, isNavigating, navigate, getCurrentPath }),
    [currentPath, currentSearch, conversationId, isNavigating, navigate, getCurrentPath],
  );
  return <NavigationProvider value={value}>{children}</NavigationProvider>;
}
