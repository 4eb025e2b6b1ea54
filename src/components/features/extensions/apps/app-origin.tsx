/*
 * Lists source, resolved ref and repository path of an app as label and value pairs, and skips a
 * pair without a value.
 */
import type { TavrelExtension } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { hideAddressSecrets } from "#/utils/extensions/hide-address-secrets.ts";

/** From where an app was installed, and which state of it. */
export function AppOrigin({ extension }: { extension: TavrelExtension }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { source, resolved_ref, repo_path } = extension;
  // The source goes through `hideAddressSecrets` because an address can carry credentials. `as
  // const` keeps each entry a pair, so the label is still typed as a translation key when `t` gets
  // it.
  const facts = [
    [I18nKey.SETTINGS$PLUGINS_SOURCE_LABEL, hideAddressSecrets(source)],
    [I18nKey.SETTINGS$PLUGINS_REF_LABEL, resolved_ref],
    [I18nKey.SETTINGS$PLUGINS_REPO_PATH_LABEL, repo_path],
  ] as const;
  // A null, undefined or empty value renders no row.
  return (
    <dl className="text-muted grid grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-1 text-xs">
      {facts.map(
        ([label, value]) =>
          value && (
            <div key={label} className="contents">
              <dt>{t(label)}</dt>
              <dd className="font-mono wrap-anywhere">
                <bdi>{value}</bdi>
              </dd>
            </div>
          ),
      )}
    </dl>
  );
}
