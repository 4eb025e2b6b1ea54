import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { ACP_MODEL_DISCOVERY_QUERY_KEYS, SECRETS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import type { AcpCredentialField } from "#/utils/acp/credentials.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";

type FilledField = { name: string; value: string };

/** Saves what the user typed for an agent as secrets, which replaces the stored ones. */
export function useSaveAcpSecrets(fields: readonly AcpCredentialField[]) {
  const queryClient = useQueryClient();
  const save = useMutation({
    async mutationFn(filled: FilledField[]) {
      const service = connect(getActiveBackend(), SecretsService);
      for (const { name, value } of filled) await service.createSecret(name, value);
    },
    // The first ones stay saved when a later one fails.
    async onSettled() {
      // An agent may take a minute to start and answer.
      void queryClient.invalidateQueries({ queryKey: ACP_MODEL_DISCOVERY_QUERY_KEYS.all });
      await queryClient.invalidateQueries({ queryKey: SECRETS_QUERY_KEYS.all });
    },
  });

  /** False after a failure, of which the user has been told. */
  async function saveFilled(
    values: Readonly<Record<string, string>>,
    { silent = false } = {},
  ): Promise<boolean> {
    const filled = fields
      .map(({ name }) => ({ name, value: values[name]?.trim() ?? "" }))
      .filter(({ value }) => value);
    if (filled.length === 0) return true;
    try {
      await save.mutateAsync(filled);
    } catch {
      return false;
    }
    if (!silent) displaySuccessToast(i18n.t(I18nKey.SETTINGS$SAVED));
    return true;
  }
  return { saveFilled, isSaving: save.isPending };
}
