import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import type { ModelItem } from "#/api/llm-profiles/config-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useFreeModelsStore } from "#/stores/free-models-store.ts";
import { velquinModelFlagsQuery } from "./model-catalog.ts";

const toModelId = ({ name }: ModelItem) => `velquin/${name}`;

/** Keeps the store of free models in step with the active backend. For one place of the page. */
export function useSyncFreeModelFlags(): void {
  const active = useActiveBackend();
  const { data: models, isError } = useQuery(velquinModelFlagsQuery(active));
  const { setFlags, markDefaultModelReady, resetFlags } = useFreeModelsStore.getState();
  const scope = getBackendScopeKey(active);
  const hasNoAnswer = isError || isNoBackend(active.backend);

  // In this order: a list that is known already follows the reset at once.
  useEffect(() => resetFlags(), [scope, resetFlags]);
  useEffect(() => {
    if (!models) return;
    const defaultModel = models.find((model) => model.default);
    setFlags({
      freeModels: new Set(models.filter(({ free }) => free).map(toModelId)),
      defaultModel: defaultModel ? toModelId(defaultModel) : null,
    });
  }, [scope, models, setFlags]);
  useEffect(() => {
    if (hasNoAnswer) markDefaultModelReady();
  }, [scope, hasNoAnswer, markDefaultModelReady]);
}
