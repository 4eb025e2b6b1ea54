import { useTranslation } from "react-i18next";
import { getAutomationsNavigation } from "#/components/blocks/automations/automations-navigation.ts";
import { ManifestSubpageLayout } from "#/components/blocks/automations/manifest-subpage-layout.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationEventsPageSpec } from "#/manifests/automation-interface.ts";
import { CustomWebhooksPanel } from "./custom-webhooks-panel.tsx";

/** The addresses at which other services can start automations. */
export function AutomationEventsPage() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const spec = getAutomationEventsPageSpec(t);
  const navigation = getAutomationsNavigation(t);
  if (!spec || !navigation) return null;
  return (
    <ManifestSubpageLayout {...navigation}>
      <CustomWebhooksPanel
        // What is typed, told or being asked belongs to the sources of one backend.
        key={`${backend.id} ${orgId} ${backend.connectionRevision ?? 0}`}
        {...spec}
      />
    </ManifestSubpageLayout>
  );
}
