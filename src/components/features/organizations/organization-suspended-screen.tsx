/*
 * Tells the user that the active organisation, or their membership of it, is suspended, and offers
 * the other organisations of the same backend as a way on. The suspension chooses the message,
 * while the entry supplies the names. A click hands the new id to setActive, and the gate then
 * judges that organisation afresh.
 */
import { useTranslation } from "react-i18next";
import type { CloudOrganization } from "#/api/cloud/organization-service.api.ts";
import type { OrganizationSuspension } from "#/api/cloud/organization-suspension-store.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import type { CloudOrganizationsEntry } from "#/hooks/cloud/use-all-cloud-organizations.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { BlockingMessage } from "./blocking-message.tsx";

/**
 * Keyed by the values of OrganizationSuspension, since the screen indexes it with the suspension
 * it is given.
 */
const MESSAGE_KEYS = {
  organization: I18nKey.BACKEND$ORGANIZATION_SUSPENDED,
  membership: I18nKey.BACKEND$MEMBERSHIP_SUSPENDED,
};

export function OrganizationSuspendedScreen({
  entry,
  suspension,
}: {
  entry: CloudOrganizationsEntry | undefined;
  suspension: OrganizationSuspension;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { active, setActive } = useActiveBackendContext();
  const organizations = entry?.orgs ?? [];
  // Undefined when the entry is missing or doesn't list the active id. The message then gets no
  // name, and no organisation is filtered out below.
  const suspended = organizations.find(({ id }) => id === active.orgId);
  const others = organizations.filter((organization) => organization !== suspended);
  const labelOf = ({ is_personal, name }: CloudOrganization) =>
    is_personal ? t(I18nKey.BACKEND$PERSONAL_WORKSPACE) : name;
  return (
    <BlockingMessage
      message={t(MESSAGE_KEYS[suspension], { name: suspended ? labelOf(suspended) : "" })}
    >
      {others.length > 0 && (
        <>
          <p className="text-muted text-sm">{t(I18nKey.BACKEND$SWITCH_WORKSPACE)}</p>
          <div className="flex flex-wrap justify-center gap-2">
            {others.map((organization) => (
              <BrandButton
                key={organization.id}
                variant="secondary"
                type="button"
                onClick={() => setActive(active.backend.id, organization.id)}
              >
                {labelOf(organization)}
              </BrandButton>
            ))}
          </div>
        </>
      )}
    </BlockingMessage>
  );
}
