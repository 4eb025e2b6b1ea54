/*
 * Renders links to the integrations and settings pages of the active cloud, and nothing for any
 * other kind of backend. Both addresses are built from the backend and the organisation, so they
 * follow when either changes.
 */
import { Cloud, Puzzle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { SidebarExternalLink } from "#/components/blocks/navigation/sidebar-external-link.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cloudIntegrationsUrl, cloudSettingsUrl } from "#/utils/git/cloud-integrations-url.ts";

/** What a cloud keeps on pages of its own. */
export function CloudLinks() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  // Stands after the hooks, which must run in the same order on every render, also when the kind
  // of backend changes.
  if (backend.kind !== "cloud") return null;
  // On a page locked to a cloud, the settings link doesn't ask for a new tab; elsewhere it does.
  return (
    <>
      <SidebarExternalLink
        testId="settings-integrations-link"
        icon={<Puzzle className="size-4 shrink-0" aria-hidden />}
        label={t(I18nKey.SETTINGS$INTEGRATIONS_SETTINGS_LINK)}
        href={cloudIntegrationsUrl(backend, orgId)}
      />
      <SidebarExternalLink
        testId="settings-cloud-link"
        icon={<Cloud className="size-4 shrink-0" aria-hidden />}
        label={t(I18nKey.SETTINGS$CLOUD_SETTINGS_LINK)}
        href={cloudSettingsUrl(backend, "/settings", orgId)}
        opensNewTab={getLockedCloudHost() === null}
      />
    </>
  );
}
