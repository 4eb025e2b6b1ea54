/*
 * Fetches an automation's archive from the active backend and unpacks it, as one cached query. A
 * failure in either step becomes the error of the query.
 */
import { useQuery } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import type { Automation } from "#/types/automation.ts";
import { parseTarball } from "#/utils/automations/parse-tarball.ts";

/**
 * 16 MiB, or 16,777,216 bytes, passed to the parser as the limit for the total.
 */
const MAX_TARBALL_UNPACKED_BYTES = 16 * 1024 * 1024;

/** The files of a script's bundle. A new version of the automation may have other ones. */
export function useAutomationTarballFiles({ id, updated_at }: Automation) {
  const active = useActiveBackend();
  // Backend and organisation belong to the key, so that after a switch no files cached for another
  // one are shown.
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["automation-tarball-files", id, updated_at, active.backend.id, active.orgId],
    queryFn: async () =>
      parseTarball(await connect(active, AutomationService).fetchTarballBytes(id), {
        maxTotalBytes: MAX_TARBALL_UNPACKED_BYTES,
      }),
  });
}
