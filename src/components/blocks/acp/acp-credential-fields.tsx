/*
 * Lays out the sign-in status, one input for each credential field and the conflict warnings below
 * them. It keeps no state: values, stored-secret checks and conflicts come from the form object
 * that the caller got from useAcpCredentialForm, and each edit goes back through its setValue.
 */
import type { useAcpCredentialForm } from "#/hooks/acp/use-acp-credential-form.ts";
import type { AcpAuthStatus } from "#/utils/acp/auth-status.ts";
import { AcpAuthStatusBanner } from "./acp-auth-status-banner.tsx";
import { AcpConflictWarnings } from "./acp-conflict-warnings.tsx";
import { AcpSecretField } from "./acp-secret-field.tsx";

type AcpCredentialFieldsProps = {
  /**
   * Taken from the hook's return type, so the two can't drift apart.
   */
  form: ReturnType<typeof useAcpCredentialForm>;
  status: AcpAuthStatus;
  isChecking: boolean;
  providerName: string;
  /** Begins the test ids. */
  testIdPrefix: string;
};

/** What an external agent signs in with, and whether it has to. */
export function AcpCredentialFields({
  form,
  status,
  isChecking,
  providerName,
  testIdPrefix,
}: AcpCredentialFieldsProps) {
  // A field not yet edited may have no value, and the empty string keeps its input controlled.
  // With the prefix "x" the test ids begin with "x-auth" and "x-secret-".
  return (
    <>
      <AcpAuthStatusBanner
        status={status}
        isChecking={isChecking}
        credentialsConfigured={form.credentialsConfigured}
        providerName={providerName}
        testIdPrefix={`${testIdPrefix}-auth`}
      />
      {form.fields.map((field) => (
        <AcpSecretField
          key={field.name}
          field={field}
          value={form.values[field.name] ?? ""}
          onChange={(text) => form.setValue(field.name, text)}
          alreadySet={form.secretExists(field.name)}
          testId={`${testIdPrefix}-secret-${field.name}`}
          showOptionalTag
        />
      ))}
      <AcpConflictWarnings conflicts={form.conflicts} />
    </>
  );
}
