import { useSettings } from "#/hooks/settings/use-settings.ts";
import { isSubstituteSettings } from "#/api/settings/settings.ts";

/** Whether the active backend's settings are known, and hold no answer yet. */
export function useIsTelemetryQuestionOpen(): boolean {
  const { data: settings, isSuccess } = useSettings();
  return (
    isSuccess && !isSubstituteSettings(settings) && settings?.user_consents_to_analytics === null
  );
}
