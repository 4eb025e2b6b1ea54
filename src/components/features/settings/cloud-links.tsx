import { Cloud, ExternalLink, type LucideIcon, Puzzle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { sidebarRowClassName } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cloudIntegrationsUrl, cloudSettingsUrl } from "#/utils/git/cloud-integrations-url.ts";

type CloudLinkProps = {
  testId: string;
  icon: LucideIcon;
  label: string;
  href: string;
  opensNewTab: boolean;
};

function CloudLink({ testId, icon: Icon, label, href, opensNewTab }: CloudLinkProps) {
  return (
    <a
      data-testid={testId}
      href={href}
      {...(opensNewTab && { target: "_blank", rel: "noopener noreferrer" })}
      className={sidebarRowClassName}
    >
      <Icon className="size-4 shrink-0" aria-hidden />
      <TruncatedText className="flex-1">{label}</TruncatedText>
      {opensNewTab && <ExternalLink className="size-3.5 shrink-0" aria-hidden />}
    </a>
  );
}

/** What a cloud keeps on pages of its own. */
export function CloudLinks() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  if (backend.kind !== "cloud") return null;
  return (
    <>
      <CloudLink
        testId="settings-integrations-link"
        icon={Puzzle}
        label={t(I18nKey.SETTINGS$INTEGRATIONS_SETTINGS_LINK)}
        href={cloudIntegrationsUrl(backend, orgId)}
        opensNewTab
      />
      <CloudLink
        testId="settings-cloud-link"
        icon={Cloud}
        label={t(I18nKey.SETTINGS$CLOUD_SETTINGS_LINK)}
        href={cloudSettingsUrl(backend, "/settings", orgId)}
        opensNewTab={getLockedCloudHost() === null}
      />
    </>
  );
}
