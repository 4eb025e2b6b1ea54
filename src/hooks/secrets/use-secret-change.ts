import { type MutationKey, useMutation, useQueryClient } from "@tanstack/react-query";
import type { SecretSummary } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { type Connected, connect } from "#/api/connect.ts";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { SECRETS_QUERY_KEYS } from "#/hooks/query-keys.ts";

export type SecretChangeOptions = {
  /** Not called once the user has gone to another backend, which has no such secret. */
  onSuccess?: (secret: SecretSummary) => void;
  /** Shared by those that show whether it runs. */
  mutationKey?: MutationKey;
};

type SecretChange = { name: string; description?: string };

/**
 * A mutation that answers `false`, and has changed nothing, when the name belongs to another secret. The
 * page's own list may be old, or empty because it couldn't be read, so the backend is asked.
 */
export function useSecretChange<Change extends SecretChange>(
  { onSuccess, mutationKey }: SecretChangeOptions,
  /** The secret that may be replaced. */
  getOwnName: (change: Change) => string | undefined,
  save: (service: Connected<typeof SecretsService>, change: Change) => Promise<void>,
) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey,
    onMutate: getActiveBackend,
    async mutationFn(change: Change): Promise<boolean> {
      const service = connect(getActiveBackend(), SecretsService);
      if (change.name !== getOwnName(change)) {
        const secrets = await service.getSecretsOrThrow();
        if (secrets.some(({ name }) => name === change.name)) return false;
      }
      await save(service, change);
      return true;
    },
    onSuccess(isSaved, { name, description }, environment) {
      // A name that was taken is missing in the page's list.
      void queryClient.invalidateQueries({ queryKey: SECRETS_QUERY_KEYS.all });
      if (isSaved && isActiveEnvironment(environment)) onSuccess?.({ name, description });
    },
  });
}
