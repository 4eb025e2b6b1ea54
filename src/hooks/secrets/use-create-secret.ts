import { type SecretChangeOptions, useSecretChange } from "./use-secret-change.ts";

type NewSecret = {
  name: string;
  value: string;
  description?: string;
  /** Otherwise a secret that has the name stays as it is. */
  mayReplace?: boolean;
};

export function useCreateSecret(options: SecretChangeOptions = {}) {
  return useSecretChange<NewSecret>(
    options,
    ({ name, mayReplace }) => (mayReplace ? name : undefined),
    (service, { name, value, description }) => service.createSecret(name, value, description),
  );
}
