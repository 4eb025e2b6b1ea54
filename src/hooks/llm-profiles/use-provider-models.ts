import { useQuery } from "@tanstack/react-query";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { providerModelsQuery } from "./model-catalog.ts";

/** All models of a provider. Idle without one. */
export function useProviderModels(provider: string | null) {
  return useQuery(providerModelsQuery(useActiveBackend(), provider));
}
