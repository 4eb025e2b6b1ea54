import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { useSuperAdminSetupGuide } from "#/hooks/cloud/use-super-admin-setup-guide.ts";
import { useSidebarOnboardingChecklistDismissed } from "#/hooks/settings/use-sidebar-onboarding-checklist-dismissed.ts";
import { useOnboardingCompletion } from "#/hooks/use-onboarding-completion.ts";

/**
 * Whether the checklist is for this user, as long as it isn't done. Asked before all that the list
 * itself has to ask the backend.
 */
export function useIsChecklistOffered(): boolean {
  const { isCompleted } = useOnboardingCompletion();
  const { isDismissed, isLoading } = useSidebarOnboardingChecklistDismissed();
  const guide = useSuperAdminSetupGuide();
  return (
    getLockedCloudHost() === null &&
    isCompleted &&
    !isLoading &&
    !isDismissed &&
    !guide.isLoading &&
    !guide.visible
  );
}
