/*
 * Builds a label from the active backend's name and, once the selected organisation is found among
 * those listed for it, the organisation's name.
 */
import { useTranslation } from "react-i18next";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useAllCloudOrganizations } from "./use-all-cloud-organizations.ts";
import { useCloudCurrentUserId } from "./use-cloud-current-user-id.ts";

/** Names the place whose settings the page edits: the backend and, in a cloud, its organisation. */
export function useBackendSyncedLabel(): string {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const organizations = useAllCloudOrganizations()[backend.id]?.orgs;
  const userId = useCloudCurrentUserId()[backend.id]?.userId;
  const organization = orgId ? organizations?.find(({ id }) => id === orgId) : undefined;
  // Also the label while the list is still loading or when it lacks the selected id.
  if (!organization) return backend.name;
  // A personal organisation shares its id with the user. Until the user's id is known, the
  // organisation's own name shows.
  const isPersonal = organization.id === userId;
  return `${backend.name} – ${isPersonal ? t(I18nKey.BACKEND$PERSONAL_WORKSPACE) : organization.name}`;
}
