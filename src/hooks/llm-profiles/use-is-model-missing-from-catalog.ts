import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { isVelquinProviderModel } from "#/utils/profiles/is-velquin-provider-model.ts";
import { extractModelAndProvider } from "#/utils/profiles/model-id.ts";
import { useProviderModels } from "./use-provider-models.ts";

/**
 * Tells the models of the product's own provider that the cloud has withdrawn. Of an agent server
 * nothing can be said: it runs models that it doesn't list.
 */
export function useIsModelMissingFromCatalog(): (modelId: string | null | undefined) => boolean {
  const { backend } = useActiveBackend();
  const isListed = offers(backend, "accounts");
  const { data: models, isSuccess, isFetching } = useProviderModels(isListed ? "velquin" : null);
  const names = new Set(isSuccess && !isFetching ? models.map(({ name }) => name) : []);
  return (modelId) =>
    names.size > 0 &&
    isVelquinProviderModel(modelId) &&
    !names.has(extractModelAndProvider(modelId ?? "").model);
}
