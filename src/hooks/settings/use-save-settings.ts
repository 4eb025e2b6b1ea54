import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { type SettingsSaveInput, SettingsService } from "#/api/settings/settings-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useSettings } from "./use-settings.ts";
import { assertNoSubstitute, type Settings } from "#/api/settings/settings.ts";
import { isRecord } from "#/utils/data/is-record.ts";

function trimTexts<Fields extends object>(fields: Fields, names: string[]): Fields {
  const trimmed = Object.entries(fields).map(([name, value]) => [
    name,
    names.includes(name) && typeof value === "string" ? value.trim() : value,
  ]);
  return Object.fromEntries(trimmed) as Fields;
}

/** Blanks around a name or a key are left over from pasting it. */
function trimInput(input: SettingsSaveInput): SettingsSaveInput {
  const trimmed = trimTexts(input, ["git_user_name", "git_user_email"]);
  const { agent_settings_diff } = input;
  if (!isRecord(agent_settings_diff?.llm)) return trimmed;
  const llm = trimTexts(agent_settings_diff.llm, ["api_key"]);
  return { ...trimmed, agent_settings_diff: { ...agent_settings_diff, llm } };
}

/**
 * Refuses to save while the backend's settings can't be read, and also later what began with defaults
 * in their place: a form still holds those after the real ones have arrived, so that only a newly
 * opened screen can save again.
 */
function useSubstituteGuard(
  settings: Settings | undefined,
  { backend, orgId }: ActiveBackend,
): () => void {
  const source = JSON.stringify([backend.id, backend.connectionRevision, orgId]);
  const defaults = useRef(new Map<string, Settings>());
  useEffect(() => {
    if (settings?.is_substitute === "defaults") defaults.current.set(source, settings);
  }, [settings, source]);
  return () => assertNoSubstitute(defaults.current.get(source) ?? settings);
}

/** Saves to the active backend. Callers show a failure themselves. */
export function useSaveSettings(scope = "personal", options: { retry?: number | boolean } = {}) {
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  const refuseSubstitute = useSubstituteGuard(useSettings(scope).data, active);
  return useMutation({
    ...options,
    mutationFn: async (input: SettingsSaveInput) => {
      refuseSubstitute();
      return connect(active, SettingsService).saveSettings(trimInput(input));
    },
    onSuccess: () =>
      queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.byScope(scope) }),
    meta: { disableToast: true },
  });
}
