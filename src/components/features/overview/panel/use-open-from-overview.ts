/*
 * Gives each of three overview rows an action that shows the full view: changes and commits close
 * the drawer and then navigate, while pull requests open as a section of the drawer.
 */
import { useSelectConversationTab } from "#/hooks/use-select-conversation-tab.ts";
import { useOptionalConversationOverviewDrawer } from "../drawer-context.ts";

/** Opens what a row of the overview sums up. */
export function useOpenFromOverview() {
  const { navigateToChanges, navigateToCommits } = useSelectConversationTab();
  const drawer = useOptionalConversationOverviewDrawer();
  return {
    changes: () => {
      drawer?.closeDrawer();
      navigateToChanges();
    },
    commits: () => {
      drawer?.closeDrawer();
      navigateToCommits();
    },
    // Does nothing where there is no drawer.
    pull_requests: () => drawer?.openSection("pull_requests"),
  };
}
