/*
 * Leads to the agents when routers are scoped to profiles, shows a message when no organisation is
 * active, and otherwise renders the routers' section.
 */
import { useTranslation } from "react-i18next";
import { Navigate } from "react-router";
import { usesProfileScopedRouters } from "#/api/backend-registry/profile-capabilities.ts";
import { MetaProfilesSection } from "#/components/blocks/model-routers/meta-profiles-section.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** The model routers of an organisation. An agent server keeps them with its agents. */
export default function MetaLlmSettingsPage() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { orgId } = useActiveBackend();
  // Checked before the organisation, so that such a backend without one still leads to the agents
  // instead of the message.
  if (usesProfileScopedRouters()) return <Navigate to="/agents" replace />;
  if (!orgId) return <p>{t(I18nKey.SETTINGS$META_PROFILE_CLOUD_UNSUPPORTED)}</p>;
  return <MetaProfilesSection />;
}
