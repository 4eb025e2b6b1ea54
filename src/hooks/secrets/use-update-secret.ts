/*
 * Edits a stored secret through `useSecretChange`, which gets two functions: one picks
 * `secretToEdit` out of the edit, the other passes its four fields to `updateSecret`.
 */
import { type SecretChangeOptions, useSecretChange } from "./use-secret-change.ts";

type SecretEdit = {
  secretToEdit: string;
  name: string;
  description?: string;
  /** Otherwise the stored one stays. */
  value?: string;
};

export function useUpdateSecret(options: SecretChangeOptions = {}) {
  return useSecretChange<SecretEdit>(
    options,
    ({ secretToEdit }) => secretToEdit,
    (service, { secretToEdit, name, description, value }) =>
      service.updateSecret(secretToEdit, name, description, value),
  );
}
