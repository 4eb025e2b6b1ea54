/*
 * Reads the user's membership first and asks for the setup state only if that grants the
 * permission to manage super admins. The state is then turned into a list of steps, a count of the
 * required ones that are done and the next step to take. Dismissing the guide writes the server's
 * answer into the same cache entry that the state is read from, so the guide hides without another
 * read.
 */
import { skipToken, useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import {
  dismissSuperAdminSetupGuide,
  getSuperAdminSetupState,
} from "#/api/cloud/setup-state-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS, SUPER_ADMIN_SETUP_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import {
  getNextSetupStep,
  isSetupStepDone,
  REQUIRED_SETUP_STEPS,
  SUPER_ADMIN_SETUP_STEPS,
} from "#/utils/setup-guide/setup-steps.ts";
import { cloudCurrentUserOptions } from "./cloud-current-user-options.ts";

const MANAGE_SUPER_ADMINS_PERMISSION = "manage_super_admins";

/** How far the active cloud has been set up. Visible only to those who can go on with it. */
export function useSuperAdminSetupGuide() {
  const queryClient = useQueryClient();
  const { backend, orgId } = useActiveBackend();
  const membership = useQuery(cloudCurrentUserOptions(backend, orgId));
  // False while the membership loads or when it carries no permissions, so the setup state isn't
  // requested too early.
  const isSuperAdmin =
    membership.data?.permissions?.includes(MANAGE_SUPER_ADMINS_PERMISSION) ?? false;

  // Shared by the query and the mutation below; with different keys a dismissal wouldn't reach the
  // guide.
  const queryKey = SUPER_ADMIN_SETUP_QUERY_KEYS.state(backend.id, backend.connectionRevision ?? 0);
  const { data, isLoading, refetch } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    ...CONFIG_CACHE_OPTIONS,
    queryKey,
    queryFn: isSuperAdmin ? () => getSuperAdminSetupState(backend) : skipToken,
  });
  const { mutate: dismiss } = useMutation({
    mutationFn: () => dismissSuperAdminSetupGuide(backend),
    onSuccess: (state) => queryClient.setQueryData(queryKey, state),
  });

  // What an earlier super admin has read stays in the cache.
  const state = isSuperAdmin ? data : undefined;
  const progress = state?.guide_steps ?? null;
  const isDone = (step: (typeof SUPER_ADMIN_SETUP_STEPS)[number]) =>
    isSetupStepDone(step, progress);
  const nextStep = getNextSetupStep(progress);
  // Null until a state has been read, which keeps the guide hidden by itself. With an organisation
  // set, it shows until it is dismissed or no next step is left.
  const guideOrgId = state?.guide_org_id ?? null;
  return {
    steps: SUPER_ADMIN_SETUP_STEPS.map((step) => ({ ...step, done: isDone(step) })),
    completedCount: REQUIRED_SETUP_STEPS.filter(isDone).length,
    totalCount: REQUIRED_SETUP_STEPS.length,
    nextStep,
    guideOrgId,
    visible: Boolean(guideOrgId) && !state?.guide_dismissed && nextStep !== null,
    isLoading: membership.isLoading || isLoading,
    refetch,
    dismiss,
  };
}
