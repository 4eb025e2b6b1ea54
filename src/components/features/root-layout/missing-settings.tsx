import { lazy, Suspense, useState } from "react";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConfig } from "#/hooks/settings/use-config.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";

const SettingsModal = lazy(async () => {
  const { SettingsModal } = await import("#/components/blocks/ai-settings/settings-modal.tsx");
  return { default: SettingsModal };
});

/**
 * Asks for the first settings of a backend that has none yet. Not among the settings, to which the
 * question itself leads those who want to choose more than a model.
 */
export function MissingSettings() {
  const { backend } = useActiveBackend();
  const { currentPath } = useNavigation();
  const { data: config } = useConfig();
  const { data: settings = DEFAULT_SETTINGS, error, isPending, errorUpdateCount } = useSettings();
  // While the backend is asked again, the last answer holds, and what the user has typed stays.
  const isMissing = isSdkHttpStatusError(error, 404) || (isPending && errorUpdateCount > 0);
  const [settledBackendId, setSettledBackendId] = useState<string | null>(null);
  const isWanted =
    isMissing &&
    config?.feature_flags.hide_llm_settings === false &&
    !/^\/settings(\/|$)/.test(currentPath) &&
    settledBackendId !== backend.id;
  if (!isWanted) return null;
  return (
    <Suspense>
      <SettingsModal settings={settings} onClose={() => setSettledBackendId(backend.id)} />
    </Suspense>
  );
}
