/*
 * Deletes a secret by its name and, once that has succeeded, marks the cached secrets queries
 * stale.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { SECRETS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Callers report failures. */
export function useDeleteSecret() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (name: string) => SecretsService.deleteSecret(name),
    // The promise is returned, so the mutation stays pending until the lists on screen have been
    // read again.
    onSuccess: () => queryClient.invalidateQueries({ queryKey: SECRETS_QUERY_KEYS.all }),
    meta: { disableToast: true },
  });
}
