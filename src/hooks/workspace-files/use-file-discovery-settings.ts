/*
 * Reads and saves the file listing options of one working folder, which the settings hold in a map
 * keyed by folder. The stored entry counts only when there is a folder and the backend offers
 * hostFolders; otherwise nothing is loading and canConfigure is false.
 */
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import {
  type FileDiscoveryOptions,
  normalizeFileDiscoveryOptions,
} from "#/api/workspace-files/file-discovery-options.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useSaveSettings } from "#/hooks/settings/use-save-settings.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { useMemo } from "react";

export type FileDiscoverySettings = ReturnType<typeof useFileDiscoverySettings>;

/** Which files of a folder are listed. The backend keeps it for all conversations that work there. */
export function useFileDiscoverySettings(workingDir: string | null | undefined) {
  const { backend } = useActiveBackend();
  const settings = useSettings();
  const { mutateAsync, isPending } = useSaveSettings();
  const isKept = Boolean(workingDir) && offers(backend, "hostFolders");
  const stored = isKept && getOwn(settings.data?.workspace_file_discovery ?? {}, workingDir);
  // The options object stays the same between renders until the stored entry changes.
  const options = useMemo(() => normalizeFileDiscoveryOptions(stored), [stored]);
  return {
    options,
    isLoading: isKept && settings.isLoading,
    canConfigure: isKept && settings.isSuccess && !isSubstituteSettings(settings.data),
    /** Another one needs a dialog of its own. */
    scopeKey: `${backend.id}:${workingDir ?? ""}`,
    save: async (changed: FileDiscoveryOptions): Promise<void> => {
      // Without a folder there is no key to save under, so this rejects before anything is sent.
      if (!workingDir) throw new Error("Workspace backend changed");
      await mutateAsync({ workspace_file_discovery: { [workingDir]: changed } });
    },
    isSaving: isPending,
  };
}
