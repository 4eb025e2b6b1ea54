/*
 * Renders one warning for each pair of credentials that conflict, and nothing for an empty list.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AcpCredentialConflict } from "#/utils/acp/credentials.ts";

export function AcpConflictWarnings({
  conflicts,
}: {
  conflicts: readonly AcpCredentialConflict[];
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The key joins both names, because one credential may stand in several pairs and its name alone
  // would then repeat.
  return conflicts.map(([credential, conflicting]) => (
    <p
      key={`${credential} ${conflicting}`}
      data-testid="acp-credential-conflict-warning"
      className="text-warning text-xs wrap-anywhere"
    >
      {t(I18nKey.SETTINGS$ACP_CREDENTIAL_CONFLICT_WARNING, { credential, conflicting })}
    </p>
  ));
}
