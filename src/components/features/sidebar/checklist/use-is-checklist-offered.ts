import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { useSuperAdminSetupGuide } from "#/hooks/cloud/use-super-admin-setup-guide.ts";
import { useSidebarOnboardingChecklistDismissed } from "#/hooks/settings/use-sidebar-onboarding-checklist-dismissed.ts";
import { useOnboardingCompletion } from "#/hooks/use-onboarding-completion.ts";

/**
 * Whether the checklist is for this user, as long as it isn't done. Asked before all that the list
 * itself has to ask the backend. Null until that is known.
 */
export function useIsChecklistOffered(): boolean | null {
  const { isCompleted } = useOnboardingCompletion();
  const { isDismissed, isLoading } = useSidebarOnboardingChecklistDismissed();
  const guide = useSuperAdminSetupGuide();
  if (getLockedCloudHost() !== null || !isCompleted || isDismissed) return false;
  return isLoading || guide.isLoading ? null : !guide.visible;
}
