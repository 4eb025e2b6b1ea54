import { useQueryClient } from "@tanstack/react-query";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { SETTINGS_SCHEMA_QUERY_KEY } from "./use-settings-schema.ts";

/** For the user's second try at settings that could not be read, or that nobody has answered yet. */
export function useReadSettingsAgain(scope = "personal"): () => Promise<void> {
  const queryClient = useQueryClient();
  return async () => {
    // Else the new requests would wait for the answer to the old ones.
    SettingsService.invalidateCache();
    const keys = [SETTINGS_QUERY_KEYS.byScope(scope), SETTINGS_SCHEMA_QUERY_KEY];
    await Promise.all(
      keys.flatMap((queryKey) => [
        queryClient.resetQueries({ queryKey, predicate: ({ state }) => state.data === undefined }),
        queryClient.refetchQueries({ queryKey, type: "active" }),
      ]),
    );
  };
}
