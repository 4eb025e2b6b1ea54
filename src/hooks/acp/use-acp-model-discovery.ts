import { skipToken, useQuery } from "@tanstack/react-query";
import type { AcpDiscoveryAnswer } from "@velquin/agent-server-client";
import { useEffect, useMemo } from "react";
import { type AcpCommand, AcpService } from "#/api/acp-service.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { ACP_MODEL_DISCOVERY_QUERY_KEYS, CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { useSearchSecrets } from "#/hooks/secrets/use-search-secrets.ts";
import { toAcpEffortChoices, toAcpModelOptions } from "#/utils/acp/models.ts";
import { ACP_CUSTOM_PROVIDER_KEY } from "#/utils/acp/providers.ts";
import {
  buildAcpModelsScopeKey,
  rememberAcpModels,
  useRememberedAcpModels,
} from "./remembered-acp-models.ts";

type DiscoveryOptions = AcpCommand & {
  enabled?: boolean;
  /** The only secrets that the agent may use. */
  secretRefs?: readonly string[] | null;
};

/** The agent shows nothing to somebody whom it doesn't know. */
const needsSignIn = (answer: AcpDiscoveryAnswer | null | undefined) =>
  answer?.error?.code === "ACPAuthRequired";

/**
 * The models and effort levels that an external agent offers. A backend that can't ask it has those that
 * it offered last.
 */
export function useAcpModelDiscovery(
  providerKey: string | null | undefined,
  { enabled = true, secretRefs = null, command = [], args = [] }: DiscoveryOptions = {},
) {
  const active = useActiveBackend();
  const hasCommand = command.length > 0;
  const key = (providerKey !== ACP_CUSTOM_PROVIDER_KEY || hasCommand) && providerKey;
  const canAsk = enabled && offers(active.backend, "agentQuestions") && Boolean(key);
  const secrets = useSearchSecrets({ enabled: canAsk });
  const secretNames = secrets.data
    .map(({ name }) => name)
    .filter((name) => !secretRefs || secretRefs.includes(name))
    .toSorted();

  const answer = useQuery({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: [
      ...ACP_MODEL_DISCOVERY_QUERY_KEYS.all,
      active.backend.id,
      key,
      secretNames,
      command,
      args,
    ],
    queryFn:
      canAsk && key && !secrets.isLoading
        ? () =>
            connect(active, AcpService)
              .discoverModels(key, secretNames, { command, args })
              .catch(() => null)
        : skipToken,
    retry: false,
    // The agent is started for it. But the user may come back from signing in to it.
    refetchOnWindowFocus: ({ state }) => needsSignIn(state.data) && "always",
  });
  const discovery = (canAsk && answer.data) || null;
  const live = useMemo(() => toAcpModelOptions(discovery?.available_models), [discovery]);

  const scopeKey = buildAcpModelsScopeKey(secretRefs, [...command, ...args]);
  const backendId = active.backend.id;
  useEffect(() => {
    if (key) rememberAcpModels(backendId, key, scopeKey, live);
  }, [backendId, key, scopeKey, live]);
  const remembered = useRememberedAcpModels(enabled && key ? key : null, scopeKey);

  const models = live.length > 0 ? live : remembered;
  const source = live.length > 0 ? "live" : remembered.length > 0 ? "remembered" : "none";
  const defaultModelId = discovery?.current_model_id ?? null;
  return {
    /** Null until it has answered. */
    discovery,
    needsSignIn: needsSignIn(discovery),
    models,
    source,
    defaultModelId,
    defaultEffort: discovery?.current_effort ?? null,
    /** Null stands for the agent's own choice. */
    effortsFor: (modelId: string | null) =>
      toAcpEffortChoices(discovery?.efforts_by_model?.[modelId ?? defaultModelId ?? ""]),
    isDiscovering: canAsk && (secrets.isLoading || answer.isFetching) && !discovery,
  };
}
