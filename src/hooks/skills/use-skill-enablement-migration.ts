import { useQuery, useQueryClient } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";

/**
 * Earlier versions only kept which skills are off. Once for every agent server, this turns that into an
 * explicit choice.
 */
export function useSkillEnablementMigration(): void {
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  const { backend } = active;
  const { data: settings, isError } = useSettings();
  // Settings that could not be read look as if the user had never chosen.
  const areKnown = settings !== undefined && !isError && !isSubstituteSettings(settings);
  useQuery({
    queryKey: ["skill-enablement-migration", backend.id],
    async queryFn() {
      // It knows the whole catalogue of skills, and runs once.
      const { migrateSkillEnablement, toSkillEnablement } =
        await import("#/utils/extensions/skill-enablement.ts");
      const service = connect(active, SettingsService);
      // Another window may have chosen since.
      const choice = migrateSkillEnablement(toSkillEnablement(await service.readSettings()));
      if (choice) {
        await service.saveSettings(choice);
        await queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() });
      }
      return true;
    },
    enabled:
      offers(backend, "profilesOnly") &&
      !isNoBackend(backend) &&
      areKnown &&
      !settings.enabled_skills,
    staleTime: Infinity,
    retry: false,
    meta: { disableToast: true },
  });
}
