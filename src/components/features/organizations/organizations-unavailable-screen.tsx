/*
 * Stands in for the page when the active cloud gives no organisation to work in, and offers a
 * retry or a move to another backend. The gate shows it for its "unavailable" state, and also once
 * waiting has lasted ten seconds.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import type { CloudOrganizationsEntry } from "#/hooks/cloud/use-all-cloud-organizations.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { BlockingMessage } from "./blocking-message.tsx";

export function OrganizationsUnavailableScreen({ entry }: { entry: CloudOrganizationsEntry }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backends, active, setActive } = useActiveBackendContext();
  // Success here means that an answer came but held no organisation to use. Everything else gets
  // the message about loading, even a request that is still running.
  const message = entry.isSuccess
    ? I18nKey.BACKEND$ORGANIZATIONS_EMPTY
    : I18nKey.BACKEND$ORGANIZATIONS_LOAD_FAILED;
  // The chooser needs at least two backends to be of use. It passes no organisation to setActive,
  // as the gate selects one for the new backend.
  return (
    <BlockingMessage message={t(message)}>
      <BrandButton variant="primary" type="button" onClick={() => void entry.refetch()}>
        {t(I18nKey.BACKEND$AUTH_RETRY)}
      </BrandButton>
      {backends.length > 1 && (
        <label className="text-muted mt-4 flex w-full flex-col gap-2 text-sm">
          {t(I18nKey.BACKEND$CHOOSER_TITLE)}
          <select
            value={active.backend.id}
            onChange={(event) => setActive(event.target.value)}
            className={formControlFieldClassName}
          >
            {backends.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </select>
        </label>
      )}
    </BlockingMessage>
  );
}
