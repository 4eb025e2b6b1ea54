import { useIsMutating, useMutation, useQueryClient } from "@tanstack/react-query";
import { useSyncExternalStore } from "react";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import type { Settings } from "#/api/settings/settings.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { createBrowserFlag } from "#/utils/browser/browser-flag.ts";
import { useSettings } from "./use-settings.ts";

const browserFlag = createBrowserFlag("velquin-sidebar-onboarding-checklist-dismissed");

/**
 * Whether the user has put away the checklist for newcomers. An agent server keeps it among the
 * settings, for every browser of that machine; otherwise this browser does.
 */
export function useSidebarOnboardingChecklistDismissed() {
  const queryClient = useQueryClient();
  const environment = useActiveBackend();
  const { backend, orgId } = environment;
  const isKeptByServer = backend.kind === "local" && !isNoBackend(backend);
  const isSetInBrowser = useSyncExternalStore(browserFlag.subscribe, browserFlag.read, () => false);
  const { data: settings } = useSettings();
  // Defaults in place of settings that could not be read would bring the checklist back.
  const isLoaded = settings !== undefined && settings.is_substitute !== "defaults";

  const mutationKey = ["sidebar-onboarding-checklist-dismissed", backend.id, orgId ?? ""];
  const { mutate } = useMutation({
    mutationKey,
    scope: { id: mutationKey.join(":") },
    async mutationFn(isDismissed: boolean) {
      // An earlier change may have held this one up until the user was elsewhere.
      if (!isActiveEnvironment(environment)) return;
      await SettingsService.saveSettings({ getting_started_checklist_dismissed: isDismissed });
      const queryKey = [...SETTINGS_QUERY_KEYS.personal(), backend.id, orgId];
      queryClient.setQueryData<Settings>(
        queryKey,
        (known) => known && { ...known, getting_started_checklist_dismissed: isDismissed },
      );
      void queryClient.invalidateQueries({ queryKey });
    },
  });
  const isPending = useIsMutating({ mutationKey }) > 0;

  if (!isKeptByServer) {
    return {
      isDismissed: isSetInBrowser,
      isLoading: false,
      isPending: false,
      setDismissed: browserFlag.write,
    };
  }
  return {
    isDismissed: settings?.getting_started_checklist_dismissed ?? false,
    isLoading: !isLoaded,
    isPending,
    setDismissed(isDismissed: boolean) {
      if (isLoaded && !isPending) mutate(isDismissed);
    },
  };
}
