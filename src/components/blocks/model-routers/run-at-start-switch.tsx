/*
 * Shows and saves one setting of the backend: whether the router runs at the start of a
 * conversation. The value comes from the loaded settings, except while a save is under way, when
 * the value being saved is shown. Without a router the switch is off and locked, but the stored
 * setting stays as it is.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { usesProfileScopedRouters } from "#/api/backend-registry/profile-capabilities.ts";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { useSaveSettings } from "#/hooks/settings/use-save-settings.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";

/** Whether the router decides before the agent has begun, for all conversations of the backend. */
export function RunAtStartSwitch({ hasRouter }: { hasRouter: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const helpId = useId();
  const { data: settings } = useSettings();
  const { mutate: save, isPending, variables } = useSaveSettings();
  // Lets the switch move at once. With false stored and a click to true, `variables` holds true
  // while the save runs; if it fails, `isPending` ends, the stored false shows again and a toast
  // tells why.
  const isOn = isPending
    ? variables.run_router_at_conversation_start
    : settings?.run_router_at_conversation_start;
  // Until the settings have loaded `isOn` is undefined, which the comparison with true shows as
  // off. The help text is tied to the switch by `helpId`, so a screen reader can read it with the
  // switch.
  return (
    <div className="border-border-subtle flex flex-col gap-1.5 border-t pt-4">
      <SettingsSwitch
        testId="run-router-at-start"
        isToggled={hasRouter && isOn === true}
        isDisabled={!hasRouter || isPending}
        ariaDescribedBy={helpId}
        onToggle={(isToggled) =>
          save(
            { run_router_at_conversation_start: isToggled },
            { onError: (error) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC)) },
          )
        }
      >
        {t(I18nKey.SETTINGS$META_PROFILE_RUN_AT_CONVERSATION_START)}
      </SettingsSwitch>
      <p id={helpId} className="text-muted text-xs">
        {t(
          usesProfileScopedRouters()
            ? I18nKey.SETTINGS$META_PROFILE_RUN_AT_CONVERSATION_START_HELP_PROFILE
            : I18nKey.SETTINGS$META_PROFILE_RUN_AT_CONVERSATION_START_HELP,
        )}
      </p>
    </div>
  );
}
