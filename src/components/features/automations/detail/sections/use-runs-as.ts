import { useTranslation } from "react-i18next";
import { useAutomationPermissions } from "#/hooks/automations/use-automation-permissions.ts";
import { useServiceAccounts } from "#/hooks/automations/use-service-accounts.ts";
import { useCloudOrgMember } from "#/hooks/cloud/use-cloud-org-member.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";

/** Null where nobody has an account, and while the member is looked up. */
function useMemberName(userId: string | null | undefined): string | null {
  const { data: member, isError } = useCloudOrgMember(userId);
  return member?.email || (member || isError ? (userId ?? null) : null);
}

/** In whose name the automation runs, and who has made it where that is an account of nobody's. */
export function useRunsAs({ run_as_kind, user_id, created_by_user_id }: Automation) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { canManage } = useAutomationPermissions();
  const { data: accounts } = useServiceAccounts();
  const isService = run_as_kind === "service";
  const person = useMemberName(isService ? created_by_user_id : user_id);
  if (!isService) return { isService, runsAs: person, createdBy: null };
  const account = accounts?.find(({ id }) => id === user_id)?.name;
  const runsAs = account || (canManage && user_id) || t(I18nKey.AUTOMATIONS$SERVICE_ACCOUNT_LABEL);
  return { isService, runsAs, createdBy: person };
}
