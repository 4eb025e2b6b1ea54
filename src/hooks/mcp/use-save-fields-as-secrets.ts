import { useQueryClient } from "@tanstack/react-query";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { SECRETS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

const MAX_NAMES = 3;

function formatKeyList(keys: string[]): string {
  const shown = keys.slice(0, MAX_NAMES).join(", ");
  return keys.length > MAX_NAMES ? `${shown} … (+${keys.length - MAX_NAMES})` : shown;
}

type FieldValues = {
  values: Readonly<Partial<Record<string, string>>>;
  savedAsSecret: Readonly<Partial<Record<string, boolean>>>;
};

/**
 * Keeps what was typed for a server as secrets, too, where the user wants that: automations get those and
 * not the settings. Never fails; the user is told which were saved.
 */
export function useSaveFieldsAsSecrets() {
  const queryClient = useQueryClient();
  return async (
    environment: ActiveBackend,
    fields: readonly { key: string; label: string }[],
    { values, savedAsSecret }: FieldValues,
  ): Promise<void> => {
    const chosen = fields.flatMap(({ key, label }) => {
      const value = savedAsSecret[key] && values[key]?.trim();
      return value ? [{ key, label, value }] : [];
    });
    if (chosen.length === 0) return;
    const service = connect(environment, SecretsService);
    const outcomes = await Promise.allSettled(
      chosen.map(({ key, label, value }) => service.createSecret(key, value, label)),
    );
    const getKeys = (status: "fulfilled" | "rejected") =>
      chosen.map(({ key }) => key).filter((_key, index) => outcomes[index]?.status === status);
    const saved = getKeys("fulfilled");
    const failed = getKeys("rejected");
    if (saved.length > 0) {
      void queryClient.invalidateQueries({ queryKey: SECRETS_QUERY_KEYS.all });
      displaySuccessToast(i18n.t(I18nKey.MCP$SECRETS_SAVED, { keys: formatKeyList(saved) }));
    }
    if (failed.length > 0) {
      displayErrorToast(i18n.t(I18nKey.MCP$SECRETS_SAVE_FAILED, { keys: formatKeyList(failed) }));
    }
  };
}
