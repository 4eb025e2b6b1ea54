import { createContext, type RefObject, use } from "react";

/** What can be opened in the drawer. */
export type OverviewDrawerSection = "pull_requests";

type OverviewDrawer = {
  /** Null while the drawer is closed. */
  section: OverviewDrawerSection | null;
  openSection: (section: OverviewDrawerSection) => void;
  closeDrawer: () => void;
  /** What had the focus when it was opened, and gets it back. */
  openerRef: RefObject<HTMLElement | null>;
};

export const OverviewDrawerContext = createContext<OverviewDrawer | null>(null);

/** Null where there is no drawer. */
export function useOptionalConversationOverviewDrawer(): OverviewDrawer | null {
  return use(OverviewDrawerContext);
}

export function useConversationOverviewDrawer(): OverviewDrawer {
  const drawer = useOptionalConversationOverviewDrawer();
  if (!drawer) {
    throw new Error(
      "useConversationOverviewDrawer must be used within ConversationOverviewDrawerProvider",
    );
  }
  return drawer;
}
