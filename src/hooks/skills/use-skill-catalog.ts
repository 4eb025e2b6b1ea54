/*
 * Lists the skill catalogue of the active backend through the shared list hook; the caller's wish
 * counts only where the backend offers "profilesOnly", and a failed request isn't tried again.
 */
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { SkillsService } from "#/api/skills/skills-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { SKILL_CATALOG_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Clouds have none. */
export function useSkillCatalog({ enabled = true } = {}) {
  const { backend } = useActiveBackend();
  return useBackendList(
    SKILL_CATALOG_QUERY_KEYS.all,
    (environment) => connect(environment, SkillsService).getSkillCatalog(),
    { enabled: enabled && offers(backend, "profilesOnly"), retry: false },
  );
}
