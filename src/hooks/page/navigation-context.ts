import { createContext, use } from "react";

export type NavigationContextValue = {
  /** Without query and fragment. */
  currentPath: string;
  /** With its leading "?"; empty when there is none. */
  currentSearch?: string;
  /** The conversation that the current address shows. */
  conversationId: string | null;
  isNavigating: boolean;
  navigate: (target: string, options?: { replace?: boolean }) => unknown;
  /** The path at the moment of the call, for work that ends long after it began. */
  getCurrentPath?: () => string;
};

const NavigationContext = createContext<NavigationContextValue>({
  currentPath: "/",
  conversationId: null,
  isNavigating: false,
  navigate() {},
});

/** Where the page is and how it moves on. Whoever owns the routes fills it. */
export const NavigationProvider = NavigationContext.Provider;

export function useNavigation(): NavigationContextValue {
  return use(NavigationContext);
}
