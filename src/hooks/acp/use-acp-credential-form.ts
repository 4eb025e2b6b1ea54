/*
 * Holds the text typed into the credential fields of one provider and combines it with the secrets
 * that already exist. Conflicts count typed and stored values alike, while credentialsConfigured
 * looks at stored ones only. Saving hands the typed values to useSaveAcpSecrets.
 */
import { useMemo, useState } from "react";
import { useSearchSecrets } from "#/hooks/secrets/use-search-secrets.ts";
import { getAcpCredentialConflicts, getAcpProviderSecrets } from "#/utils/acp/credentials.ts";
import { useSaveAcpSecrets } from "./use-save-acp-secrets.ts";

const NOTHING_TYPED: Readonly<Record<string, string>> = {};

/** What a user types to sign an external agent in. Each field is a secret of the same name. */
export function useAcpCredentialForm(providerKey: string | null | undefined) {
  const fields = useMemo(() => getAcpProviderSecrets(providerKey), [providerKey]);
  const [values, setValues] = useState(NOTHING_TYPED);
  const [typedFor, setTypedFor] = useState(providerKey);
  // Setting state during render makes React render again before it commits, so text typed for one
  // provider never appears under another. An effect would do this one commit too late.
  if (typedFor !== providerKey) {
    setTypedFor(providerKey);
    setValues(NOTHING_TYPED);
  }

  const secrets = useSearchSecrets().data;
  const secretExists = (name: string) => secrets.some((secret) => secret.name === name);
  const hasTyped = (name: string) => Boolean(values[name]?.trim());
  const hasValueFor = (name: string) => hasTyped(name) || secretExists(name);
  const { saveFilled, isSaving } = useSaveAcpSecrets(fields);
  return {
    fields,
    values,
    // Builds on the previous state, so two fields set in the same batch both keep their text.
    setValue: (name: string, text: string) =>
      setValues((previous) => ({ ...previous, [name]: text })),
    secretExists,
    hasValueFor,
    conflicts: getAcpCredentialConflicts(providerKey, hasValueFor),
    credentialsConfigured: fields.some(({ name, secret }) => secret && secretExists(name)),
    /** Every backend takes the text of whole files. */
    consumesFileCredentials: true,
    isDirty: fields.some(({ name }) => hasTyped(name)),
    save: (options?: { silent?: boolean }) => saveFilled(values, options),
    reset: () => setValues(NOTHING_TYPED),
    isSaving,
  };
}
