/*
 * Reads the settings schema of the active backend with React Query, unless the caller already
 * holds one, which then takes precedence. The two exported wrappers only fix the kind, which
 * chooses the request, belongs to the cache key and decides whether the LLM subscription fields
 * are worked in. The request waits for the sign-in check and for a real backend, so the loading
 * flag covers an open sign-in check too.
 */
import type { SettingsSchema } from "@velquin/agent-server-client";
import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { withLlmSubscriptionSchemaFields } from "#/utils/settings-schema/llm-subscription-fields.ts";
import { useIsAuthed } from "./use-is-authed.ts";

/**
 * Shared prefix of the keys: invalidating it reaches the schemas of both kinds on every backend.
 */
export const SETTINGS_SCHEMA_QUERY_KEY = ["settings-schema"];

/**
 * How the active backend describes its settings. Nothing is asked when the settings brought the
 * description along. Callers check it: a host without one may answer with anything.
 */
export function useSettingsSchema(
  kind: "agent" | "conversation",
  fallback?: SettingsSchema | null,
) {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const { data: isAuthed, isLoading: isSignInOpen } = useIsAuthed();
  // The revision is part of the key, so when a backend goes from none (0) to 1, its schema is
  // asked for anew instead of coming from the entry of the earlier connection.
  const query = useQuery({
    ...CONFIG_CACHE_OPTIONS,
    ...QUIET_QUERY_OPTIONS,
    queryKey: [
      ...SETTINGS_SCHEMA_QUERY_KEY,
      kind,
      backend.id,
      orgId,
      backend.connectionRevision ?? 0,
    ],
    queryFn: () => {
      const service = connect(active, SettingsService);
      return kind === "agent"
        ? service.getSettingsSchema()
        : service.getConversationSettingsSchema();
    },
    enabled: !fallback && isAuthed === true && !isNoBackend(backend),
    refetchOnWindowFocus: false,
  });
  const schema = fallback ?? query.data;
  const data = useMemo(
    () => (kind === "agent" ? withLlmSubscriptionSchemaFields(schema) : schema),
    [kind, schema],
  );
  // With a fallback the state of the query is left out, as an open sign-in check or an old error
  // says nothing about a schema that is already there.
  const { error, isLoading, isFetching } = query;
  return fallback
    ? { data, error: null, isLoading: false, isFetching: false }
    : { data, error, isLoading: isLoading || isSignInOpen, isFetching };
}

export const useAgentSettingsSchema = (fallback?: SettingsSchema | null) =>
  useSettingsSchema("agent", fallback);

export const useConversationSettingsSchema = (fallback?: SettingsSchema | null) =>
  useSettingsSchema("conversation", fallback);
