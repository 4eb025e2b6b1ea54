/*
 * Turns an error code into at most one way to renew credentials. Codes other than the one for a
 * missing sign-in give an empty object. Without a locked cloud host the user is taken to the
 * settings page inside the app. With one, a cloud backend gets a link to its own settings, and
 * another kind of backend gets only a hint that names the host.
 */
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cloudSettingsUrl } from "#/utils/git/cloud-integrations-url.ts";
import type { BannerLink } from "./error-message-banner.tsx";

type AuthRecovery = { onReauth?: () => void; link?: BannerLink; hint?: string };

/** Where the user signs an external agent in again. */
export function useAcpAuthRecovery(errorCode: string | null): AuthRecovery {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { backend, orgId } = useActiveBackend();
  // This return has to stay below the hooks, which React needs to be called in the same order on
  // each render, whatever the code is.
  if (errorCode !== "ACPAuthRequired") return {};
  const lockedHost = getLockedCloudHost();
  if (!lockedHost) return { onReauth: () => void navigate("/settings/agents") };
  if (backend.kind !== "cloud") {
    return { hint: t(I18nKey.ERROR$ACP_UPDATE_CREDENTIALS_CLOUD_HINT, { host: lockedHost }) };
  }
  return {
    link: {
      href: cloudSettingsUrl(backend, "/settings/agent", orgId),
      label: t(I18nKey.ERROR$ACP_UPDATE_CREDENTIALS),
    },
  };
}
