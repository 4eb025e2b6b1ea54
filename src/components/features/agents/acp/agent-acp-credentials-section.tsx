/*
 * Shows the fields in which the user enters an external agent's credentials, or nothing when the
 * form has no fields. The form's state belongs to the caller, which passes it in; only the sign-in
 * status is looked up here, by provider key. A login that the agent has refused overrides that
 * status with "unauthenticated".
 */
import { useTranslation } from "react-i18next";
import { AcpCredentialFields } from "#/components/blocks/acp/acp-credential-fields.tsx";
import { useAcpAuthStatus } from "#/hooks/acp/use-acp-auth-status.ts";
import type { useAcpCredentialForm } from "#/hooks/acp/use-acp-credential-form.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { getAcpProviderDisplayName } from "#/utils/acp/providers.ts";

type AgentAcpCredentialsSectionProps = {
  form: ReturnType<typeof useAcpCredentialForm>;
  /**
   * Also shown to the user as the provider's name when there is no display name for it.
   */
  providerKey: string;
  /** The agent itself has asked for a sign-in, whatever its status command says. */
  loginRejected: boolean;
};

/** Where an external agent is given what it signs in with. */
export function AgentAcpCredentialsSection({
  form,
  providerKey,
  loginRejected,
}: AgentAcpCredentialsSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { status, isChecking } = useAcpAuthStatus(providerKey);
  // Comes after both hooks: an early return above them would change the number of hooks whenever
  // the fields come or go, which React doesn't allow.
  if (form.fields.length === 0) return null;
  return (
    <section className="border-border-subtle flex min-w-0 flex-col gap-4 border-y py-6">
      <div className="flex flex-col gap-1">
        <Typography.H2 className="text-text-tertiary text-sm">
          {t(I18nKey.SETTINGS$ACP_CREDENTIALS_TITLE)}
        </Typography.H2>
        <p className="text-muted text-xs">{t(I18nKey.SETTINGS$ACP_CREDENTIALS_DESCRIPTION)}</p>
      </div>
      <AcpCredentialFields
        form={form}
        status={loginRejected ? "unauthenticated" : status}
        isChecking={isChecking}
        providerName={getAcpProviderDisplayName(providerKey) ?? providerKey}
        testIdPrefix="settings-acp"
      />
    </section>
  );
}
