import { useQueryClient } from "@tanstack/react-query";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { SECRETS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

const MAX_NAMES = 3;

function formatNames(names: string[]): string {
  const shown = names.slice(0, MAX_NAMES).join(", ");
  return names.length > MAX_NAMES ? `${shown} … (+${names.length - MAX_NAMES})` : shown;
}

/** A filled field, under the name that automations know its value by. */
type FilledField = { name: string; description: string; value: string };

/**
 * Keeps what was typed for a server as secrets, too: automations get those and not the settings. Never
 * fails; the user is told which were saved.
 */
export function useSaveFieldsAsSecrets() {
  const queryClient = useQueryClient();
  return async (environment: ActiveBackend, fields: readonly FilledField[]): Promise<void> => {
    if (fields.length === 0) return;
    const service = connect(environment, SecretsService);
    const outcomes = await Promise.allSettled(
      fields.map(({ name, value, description }) => service.createSecret(name, value, description)),
    );
    const getNames = (status: "fulfilled" | "rejected") =>
      fields.map(({ name }) => name).filter((_name, index) => outcomes[index]?.status === status);
    const saved = getNames("fulfilled");
    const failed = getNames("rejected");
    if (saved.length > 0) {
      void queryClient.invalidateQueries({ queryKey: SECRETS_QUERY_KEYS.all });
      displaySuccessToast(i18n.t(I18nKey.MCP$SECRETS_SAVED, { keys: formatNames(saved) }));
    }
    if (failed.length > 0) {
      displayErrorToast(i18n.t(I18nKey.MCP$SECRETS_SAVE_FAILED, { keys: formatNames(failed) }));
    }
  };
}
