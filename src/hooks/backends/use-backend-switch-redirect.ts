import { useNavigation } from "#/hooks/page/navigation-context.ts";

/** Null for a page that every backend has. */
export function findListOfDetailPage(path: string): string | null {
  return /^\/(automations|conversations)(?=\/[^/])/.exec(path)?.[0] ?? null;
}

/**
 * Leaves the page of a conversation or an automation, which belongs to the backend that the user
 * leaves, for the list of its kind.
 */
export function useBackendSwitchRedirect(): () => void {
  const { currentPath, getCurrentPath, navigate } = useNavigation();
  return () => {
    // A sign-in takes its time, and the user may be elsewhere when it ends.
    const path = getCurrentPath?.() ?? currentPath;
    const list = findListOfDetailPage(path);
    if (list) void navigate(list);
  };
}
