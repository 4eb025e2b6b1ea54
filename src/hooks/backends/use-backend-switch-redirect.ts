import { useNavigation } from "#/context/navigation-context.ts";

/**
 * Leaves the page of a conversation or an automation, which belongs to the backend that the user
 * leaves, for the list of its kind.
 */
export function useBackendSwitchRedirect(): () => void {
  const { currentPath, getCurrentPath, navigate } = useNavigation();
  return () => {
    // A sign-in takes its time, and the user may be elsewhere when it ends.
    const path = getCurrentPath?.() ?? currentPath;
    const [list] = /^\/(automations|conversations)(?=\/[^/])/.exec(path) ?? [];
    if (list) void navigate(list);
  };
}
