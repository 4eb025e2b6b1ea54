/*
 * Runs the migration as a query, so mounting the hook is enough to start it. It stays idle without
 * a backend, or on one that doesn't offer "profilesOnly".
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { migrationQuery } from "./default-agent-profile-migration.ts";

/** Begins as soon as an agent server becomes active. */
export function useMigrateDefaultAgentProfile() {
  const { backend } = useActiveBackend();
  return useQuery({
    ...migrationQuery(useQueryClient(), backend.id),
    enabled: offers(backend, "profilesOnly") && !isNoBackend(backend),
  });
}
