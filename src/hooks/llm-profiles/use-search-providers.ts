import { useQuery } from "@tanstack/react-query";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { providersQuery } from "./model-catalog.ts";

/** All providers that the active backend knows. */
export function useSearchProviders() {
  return useQuery(providersQuery(useActiveBackend()));
}
